import { newId } from '@fendles/core/ids/recordId'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, test } from 'vitest'
import { startTestSite, type TestSite } from '../../server/links/testSite'
import { type TestAccount, thingOp } from '../../server/operations/testAccount'
import { SAMPLE_FILMS } from '../../server/sample/sampleSite'
import { expectMessage, keepUndoVisible } from './appMessages'
import { useDevices } from './openDevice'
import { visit } from './visit'

let site: TestSite
beforeAll(async () => {
  site = await startTestSite()
})
afterAll(() => site.stop())
const { openHome, otherDevice } = useDevices(() => ({
  ownSites: [site.origin],
  films: SAMPLE_FILMS,
}))

async function addThing({ push }: TestAccount, payload: object): Promise<string> {
  const thingId = newId()
  await push(thingOp(thingId, payload))
  return thingId
}

const page = (device: Page) => device.getByTestId('thing-page').last()

test('starts, continues and finishes a book', async () => {
  const attributes = { authors: ['Tove Jansson'], pageCount: 184 }
  const other = await otherDevice('ana')
  const bookId = await addThing(other, { name: 'The Summer Book', kind: 'book', attributes })
  const device = await openHome('ana')
  await visit(device, `/thing/${bookId}`)
  await page(device).getByText('Start', { exact: true }).tap()
  await page(device).getByText('Update', { exact: true }).tap()

  const progress = device.getByTestId('book-progress')
  await progress.getByRole('textbox').fill('185')
  await progress.getByText('This book has 184 pages').waitFor()
  await progress.getByRole('textbox').fill('96')
  await device.getByTestId('book-progress-save').tap()
  await page(device).getByText('p. 96 of 184').waitFor()

  await page(device).getByText('Update', { exact: true }).tap()
  await device.getByTestId('book-finished').tap()
  await page(device).getByText('Finished').waitFor()
})

test('matches a film to one of two with the same name, and marks it as watched yesterday', async () => {
  const filmId = await addThing(await otherDevice('ben'), { name: 'Low Water', kind: 'movie_tv' })
  const device = await openHome('ben', 'allowed')
  await visit(device, `/thing/${filmId}`)
  await page(device).getByText('Look it up on TMDB').tap()
  await device.getByTestId('film-look-up').tap()
  await device.getByRole('button', { name: 'Low Water, 1972 · Film' }).tap()
  await device.getByText('Matched to Low Water (1972)').waitFor()
  await device.getByText('Done', { exact: true }).tap()
  await page(device).getByText('Pavel Oristov').waitFor()
  await page(device).getByTestId('where-to-watch').waitFor()

  await page(device).getByTestId('film-mark-watched').tap()
  await device.getByTestId('watched-yesterday').tap()
  const yesterday = new Date(Date.now() - 86_400_000).getUTCDate()
  await page(device)
    .getByText(new RegExp(`^Watched · ${yesterday} `))
    .waitFor()
})

const shopPage = (price: string) => `<title>Kettle</title>
  <script type="application/ld+json">{"@context": "https://schema.org", "@type": "Product",
    "name": "Kettle", "offers": {"price": "${price}", "priceCurrency": "GBP"}}</script>`

test('shows a new price on all devices, and turns a product into a task and back', async () => {
  site.pages.set('/kettle', shopPage('45.00'))
  const attributes = { price: { amount: 50, currency: 'GBP' }, productUrl: `${site.origin}/kettle` }
  const kettle = { name: 'Kettle', kind: 'product', attributes }
  const productId = await addThing(await otherDevice('cleo'), kettle)
  const device = await openHome('cleo', 'allowed')
  const second = await openHome('cleo', 'allowed')
  await visit(second, `/thing/${productId}`)
  await page(second).getByText('£50').waitFor()
  await visit(device, `/thing/${productId}`)
  await page(device).getByTestId('check-now').tap()
  await expectMessage(device, 'Price updated')
  await page(device).getByText('£45').waitFor()
  await page(second).getByText('£45').waitFor()

  await keepUndoVisible(device)
  await page(device).getByTestId('product-to-task').tap()
  await expectMessage(device, '“Kettle” is a task')
  await device.waitForURL(`**/task/${productId}`)
  await second.waitForURL(`**/task/${productId}`)
  await device.getByText('Undo', { exact: true }).tap()
  await device.waitForURL(`**/thing/${productId}`)
  await page(device).getByText('£45').waitFor()
})

test('says why a look-up isn’t possible: AI is off, or the device is offline', async () => {
  const attributes = { tmdbId: '1', subtype: 'film' }
  const other = await otherDevice('dora')
  const filmId = await addThing(other, { name: 'Low Water', kind: 'movie_tv', attributes })
  const device = await openHome('dora', 'declined')
  await visit(device, `/thing/${filmId}`)
  await page(device).getByTestId('film-match-row').tap()
  await device.getByTestId('film-look-up').tap()
  await device.getByText('AI processing is off').waitFor()
  await device.getByText('Done', { exact: true }).tap()

  await device.context().setOffline(true)
  await page(device).getByTestId('film-match-row').tap()
  await device.getByTestId('film-look-up').tap()
  await device.getByText('No connection').waitFor()
})
