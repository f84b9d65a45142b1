import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestSite, type TestSite } from '../../server/links/testSite'
import { noteTextOf } from './noteEditor'
import { makeNote, useDevices } from './openDevice'
import { visit } from './visit'

let site: TestSite
beforeAll(async () => {
  site = await startTestSite()
})
afterAll(() => site.stop())
const { openWritesPage } = useDevices(() => ({ ownSites: [site.origin] }))

const paragraph = (words: string) => `<p>${words} ${'It has always been so. '.repeat(5)}</p>`
const PAGE = `<title>Why dough rises overnight</title>
  <meta property="og:type" content="article">
  <meta property="og:image" content="/loaf.png">
  <meta property="og:image:width" content="400"><meta property="og:image:height" content="40">
  <article>${paragraph('Cold dough takes its time.')}${paragraph('Salt goes in last.')}</article>`

const LOAF =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg=='

test('shows the text and picture of a linked page that could only be read at the second attempt', async () => {
  const device = await openWritesPage('ida', 'allowed')
  await makeNote(device, `${site.origin}/bread`)
  await visit(device, '/')
  await device.getByTestId('recent-notes').getByText('/bread').first().tap()
  await device.getByText('This page was deleted or moved.').waitFor()

  site.pages.set('/bread', PAGE)
  site.pages.set('/loaf.png', (response) =>
    response.setHeader('content-type', 'image/png').end(Buffer.from(LOAF, 'base64')),
  )
  await device.getByRole('button', { name: 'Try again' }).tap()
  const source = device.getByRole('button', { name: /^Why dough rises overnight/ })
  await source.waitFor()

  const opened = device.context().waitForEvent('page')
  await device.getByRole('link', { name: /^Open / }).tap()
  const page = await opened
  await page.waitForURL(`${site.origin}/bread`)
  // The opened page must have no access to the app. Otherwise it could navigate the app to another address.
  expect(await page.evaluate(() => window.opener)).toBeNull()
  await page.close()
  await source.tap()
  const article = device.getByTestId('thing-page').last()
  await article.getByText('Why dough rises overnight').first().waitFor()
  await device.goBack()
  await article.waitFor({ state: 'detached' })

  await device.getByRole('button', { name: 'Open the cards' }).tap()
  await device.getByRole('button', { name: 'Picture' }).tap()
  const viewer = device.getByTestId('source-viewer')
  await viewer.getByRole('img', { name: 'Picture 1 of 1' }).waitFor()
  await viewer.getByRole('button', { name: 'Close image viewer' }).tap()
  await device.getByRole('button', { name: /^Add “Salt goes in last/ }).tap()
  const noteText = noteTextOf(device)
  await expect.poll(() => noteText.innerText()).toMatch(/\nSalt goes in last/)
})
