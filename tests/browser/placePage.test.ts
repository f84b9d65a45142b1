import { newId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { noteOp, type TestAccount, thingOp } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice } = useDevices()

/** Also adds a note that mentions the place and has two tasks. */
async function addPlace({ push }: TestAccount, name: string, place: object): Promise<string> {
  const [placeId, noteId] = [newId(), newId()]
  const content = `A day out\nWe had buns at ${name}. Then it rained.`
  const start = content.indexOf(name)
  const anchor = anchorize(content, start, start + name.length)
  await push(
    noteOp(noteId, { content, source: 'text' }),
    thingOp(placeId, { name, kind: 'place', ...place }),
    { entity: 'item_entity', entityId: noteId, payload: { entityId: placeId, ...anchor } },
  )
  for (const task of [`Book a table at ${name}`, 'Buy an umbrella']) {
    const taskId = newId()
    await push(thingOp(taskId, { name: task, kind: 'task' }), {
      entity: 'item_entity',
      entityId: noteId,
      payload: { entityId: taskId },
    })
  }
  return placeId
}

const page = (device: Page) => device.getByTestId('thing-page').last()

async function choose(device: Page, row: string): Promise<void> {
  await page(device).getByTestId('thing-more').tap()
  await device.getByTestId(`thing-menu-${row}`).tap()
}

test('marks a place as visited, adds a note, removes the place and restores it', async () => {
  const placeId = await addPlace(await otherDevice('ana'), 'Café Lykta', {
    lat: 57.7,
    lng: 11.96,
    formattedAddress: 'Café Lykta, Haga Nygata 4',
    attributes: {
      kind: 'place',
      subtype: 'cafe',
      hours: ['Mon–Fri 08:00–18:00', 'Sat 10:00–16:00'],
      phone: '+46 31 123 45',
    },
  })
  const device = await openHome('ana')
  await visit(device, `/place/${placeId}`)
  await page(device).getByText('Sat 10:00–16:00').waitFor()
  await page(device).getByText('Haga Nygata 4', { exact: true }).waitFor()
  await page(device).getByText('We had buns at Café Lykta.', { exact: true }).waitFor()
  const tasks = page(device).getByTestId('place-tasks')
  await tasks.getByText('Book a table at Café Lykta').waitFor()
  expect(await tasks.getByText('Buy an umbrella').count()).toBe(0)
  await page(device).getByRole('checkbox', { name: 'Mark that you have been here' }).tap()
  await page(device).getByRole('checkbox', { checked: true }).waitFor()

  await page(device).getByTestId('thing-add-note').tap()
  await noteTextOf(device).fill('Closed on Mondays in winter')
  await device.getByTestId('note-back').tap()
  await page(device).getByText('Notes · 2').waitFor()
  await page(device).getByRole('button', { name: 'Take this note off the place' }).first().tap()
  await page(device).getByText('Notes · 1').waitFor()

  await keepUndoVisible(device)
  await choose(device, 'delete')
  await device.getByText('Your 1 note about it stays.').waitFor()
  await device.getByTestId('delete-thing-commit').tap()
  await device.getByText('Removed “Café Lykta”').waitFor()
  await device.getByTestId('app-message').getByText('Undo').tap()
  await expectMessage(device, '“Café Lykta” is back')
  await visit(device, `/place/${placeId}`)
  await page(device).getByText('Notes · 1').waitFor()
  await page(device).getByTestId('place-hero').tap()
  await device.getByTestId('peek-open').waitFor()
})

test('sets a place’s location from coordinates or a town, and keeps the place’s name', async () => {
  const account = await otherDevice('ben')
  const placeId = await addPlace(account, 'Lost pool', {})
  const device = await openHome('ben')
  await visit(device, `/place/${placeId}`)
  const find = async (words: string) => {
    await device.getByTestId('place-search-field').fill(words)
    await device.getByTestId('place-hit').first().tap()
    await device.getByTestId('place-search').waitFor({ state: 'detached' })
  }
  await page(device).getByText('Find this place').tap()
  await find('57.70, 11.96')
  await page(device).getByTestId('place-hero').waitFor()
  await page(device).getByText('Find this place').waitFor({ state: 'detached' })
  await choose(device, 'changeLocation')
  await find('Lisbon')
  await expect.poll(() => account.rows.find(things, placeId)?.lat).toBeCloseTo(38.7, 0)
  await page(device).getByRole('heading', { name: 'Lost pool' }).waitFor()
})

test('offers to save a place again after it was removed', async () => {
  const device = await openHome('dora')
  const hit = () => device.getByTestId('place-hit').first()
  const search = async () => {
    await device.getByTestId('map-search').tap()
    await device.getByTestId('place-search-field').fill('Lisbon, Portugal')
  }
  await visit(device, '/map')
  await search()
  await device.getByRole('button', { name: 'Save Lisbon, Portugal' }).tap()
  await device.getByTestId('place-search').waitFor({ state: 'detached' })
  await search()
  await hit().getByText('Saved ›').tap()
  await device.getByTestId('place-search').waitFor({ state: 'detached' })
  await device.getByTestId('peek-open').tap()
  await choose(device, 'delete')
  await device.getByTestId('delete-thing-commit').tap()
  await search()
  await hit().getByText('Save', { exact: true }).waitFor()
})

test('shows places on both sides of the date line in the right order on a note’s map', async () => {
  const { push } = await otherDevice('cleo')
  const noteId = newId()
  const places = {
    Suva: [-18.1, 178.4],
    Honolulu: [21.3, -157.9],
    Maui: [20.8, -156.3],
    Atlantis: [null, null],
  }
  await push(noteOp(noteId, { content: 'Islands to see', source: 'text' }))
  for (const [name, [lat, lng]] of Object.entries(places)) {
    const placeId = newId()
    await push(thingOp(placeId, { name, kind: 'place', lat, lng }), {
      entity: 'item_entity',
      entityId: noteId,
      payload: { entityId: placeId },
    })
  }
  const device = await openHome('cleo')
  await visit(device, `/note/${noteId}`)
  await device.getByTestId('note-map').tap()
  const screen = device.getByTestId('note-places')
  await screen.getByText('3 of 4 on the map').waitFor()
  const [suva, honolulu] = [pin(device, 'Suva'), pin(device, 'Honolulu')]
  await honolulu.waitFor()
  const left = async (place: Locator) => (await boxAtRest(place)).x
  await expect.poll(async () => (await left(honolulu)) - (await left(suva))).toBeGreaterThan(0)
  // Maui is so close that its touch area covers this pin.
  await honolulu.tap({ force: true })
  await screen.getByTestId('selected-place').tap()
  await page(device).getByRole('heading', { name: 'Honolulu' }).waitFor()
})

const pin = (device: Page, name: string) =>
  device.getByTestId('note-places').getByRole('button', { name, exact: true })
