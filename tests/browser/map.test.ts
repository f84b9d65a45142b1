import { newId } from '@fendles/core/ids/recordId'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { thingOp } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice } = useDevices()

const SQUARE = { lat: 57.7041, lng: 11.9689 }
const PIER = { lat: 57.8, lng: 11.8 }

type Place = { lat?: number; lng?: number; state?: string }

async function savePlaces(name: string, places: Record<string, Place>): Promise<void> {
  const { push } = await otherDevice(name)
  await push(
    ...Object.entries(places).map(([name, place]) =>
      thingOp(newId(), { kind: 'place', name, ...place }),
    ),
  )
}

const mark = (page: Page, name: string) =>
  page.locator('.leaflet-marker-icon').getByRole('button', { name, exact: true })

test('lists the places that share a spot, and reopens the map at the same region', async () => {
  await savePlaces('ana', {
    Kiosk: SQUARE,
    Fountain: { ...SQUARE, state: 'visited' },
    Clock: SQUARE,
    Pier: PIER,
    'Lost pool': {},
  })
  const page = await openHome('ana')
  await visit(page, '/map')
  await page.getByText('4 pinned').waitFor()
  await mark(page, 'Pier').waitFor()
  await mark(page, 'Cluster of 3 items').tap()
  await page.getByText('3 pins in one spot').waitFor()
  await page.getByTestId('map-panel').getByText('Clock').tap()
  await page.getByTestId('peek-open').waitFor()
  await page.getByRole('button', { name: 'Back to this area' }).tap()

  await savePlaces('ana', { Lighthouse: { lat: 57.75, lng: 11.88 } })
  await mark(page, 'Lighthouse').waitFor()

  await page.getByText('Visited', { exact: true }).tap()
  await page.getByText('1 pinned').waitFor()
  await mark(page, 'Pier').waitFor({ state: 'detached' })
  await page.getByText('Visited', { exact: true }).tap()
  await mark(page, 'Pier').waitFor()

  // Wait until this strip above the tabs has disappeared, because it makes the map smaller.
  await page.getByTestId('sync-strip').waitFor({ state: 'detached' })
  const before = await boxAtRest(mark(page, 'Pier'))
  await page.reload()
  // Poll, because the map may still move shortly after it appears.
  const moved = async () => {
    const { x, y } = await boxAtRest(mark(page, 'Pier'))
    return Math.hypot(x - before.x, y - before.y)
  }
  await expect.poll(moved).toBeLessThan(5)

  await page.getByRole('tab', { name: 'List' }).tap()
  await page.getByText('Not on the map · 1').waitFor()
  await page.getByText('Lost pool').waitFor()

  await page.getByRole('button', { name: 'More list actions' }).tap()
  await page.getByText('Select items').tap()
  await page.getByRole('checkbox', { name: 'Lost pool' }).tap()
  await keepUndoVisible(page)
  await page.getByTestId('selection-verb-Delete').tap()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).tap()
  // The message first appears above the selection's bar. Once the bar has gone, the message moves down to the tabs.
  const message = page.getByTestId('app-message')
  const aboveTabs = async () => {
    const { y, height } = await boxAtRest(message)
    return (await boxAtRest(page.getByRole('tab', { name: 'Home' }))).y - y - height
  }
  await expect.poll(aboveTabs).toBeLessThan(50)
  expect(await aboveTabs()).toBeGreaterThan(0)
})

test('shows distances if location access is allowed, and still shows the places if it is refused', async () => {
  await savePlaces('ben', { Pier: PIER })
  const page = await openHome('ben')
  // A headless browser never answers the request for permission, so the test does that.
  await page.addInitScript(() => {
    const answer = sessionStorage.getItem('answer')
    if (answer === null) return
    navigator.permissions.query = async () => ({ state: answer }) as PermissionStatus
    navigator.geolocation.getCurrentPosition = () => {}
  })
  const openMap = async (answer: PermissionState) => {
    await page.evaluate((answer) => sessionStorage.setItem('answer', answer), answer)
    await page.goto('/map')
    await mark(page, 'Pier').waitFor()
    await page.getByTestId('map-locate').tap()
  }
  await openMap('denied')
  await expectMessage(page, 'Couldn’t use your location')
  await openMap('prompt')
  await page.getByRole('button', { name: 'Finding your location' }).waitFor()
  await mark(page, 'Pier').tap()
  await page.getByTestId('peek-open').waitFor()

  await page.evaluate(() => sessionStorage.clear())
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: SQUARE.lat, longitude: SQUARE.lng })
  await page.goto('/map')
  await page.getByLabel('You are here').waitFor()
  await page.getByText('15 km').waitFor()
})

test('moves the map to the first saved place, and shows places on both sides of the Pacific together', async () => {
  const page = await openHome('cai')
  await page.goto('/map')
  await page.getByText('Nothing saved here yet').waitFor()
  await savePlaces('cai', { Suva: { lat: -18.1, lng: 178.4 } })
  await expectInView(page, 'Suva')

  await savePlaces('cai', { Honolulu: { lat: 21.3, lng: -157.9, state: 'visited' } })
  await page.getByText('2 pinned').waitFor()
  await page.getByText('Visited', { exact: true }).tap()
  await expectInView(page, 'Honolulu')
  await page.getByText('Visited', { exact: true }).tap()

  await visit(page, '/library/places')
  await expectInView(page, 'Suva')
  await expectInView(page, 'Honolulu')
})

async function expectInView(page: Page, name: string): Promise<void> {
  const width = page.viewportSize()?.width ?? 0
  const isInView = async () => {
    const { x } = await boxAtRest(mark(page, name))
    return x > 0 && x < width
  }
  await expect.poll(isInView, { message: name }).toBe(true)
}
