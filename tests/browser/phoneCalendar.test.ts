import { idFrom, newId } from '@fendles/core/ids/recordId'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { noteOp } from '../../server/operations/testAccount'
import { expectMessage } from './appMessages'
import { chooseInMenu } from './chooseInMenu'
import { useDevices } from './openDevice'
import { readPhoneCalendar } from './storedState'
import { visit } from './visit'

const { openHome, otherDevice } = useDevices()

const NOW = new Date('2026-12-23T11:00:00Z') // A Wednesday.
const FRIDAY = '/calendar/day/2026-12-25'
const CONNECTION = '/settings/connections/calendar'

const button = (device: Page, name: string | RegExp) =>
  device.getByRole('button', { name }).filter({ visible: true }).last()
const event = (device: Page, name: string) =>
  device.getByRole('link', { name: new RegExp(`^${name}`) }).filter({ visible: true })
const phoneEvent = (device: Page, name: string) =>
  device.getByTestId('phone-event').filter({ hasText: name })

/** A phone with these events, each in a calendar of its own. */
async function openPhone(person: string, events: Record<string, string>): Promise<Page> {
  const device = await openHome(person)
  await device.clock.setFixedTime(NOW)
  await device.goto('/dev/phone')
  for (const calendar of Object.keys(events).reverse()) {
    await device.getByLabel('New calendar').fill(calendar)
    await device.keyboard.press('Enter')
  }
  for (const [calendar, words] of Object.entries(events)) {
    await device.getByLabel('Event').fill(words)
    await device.keyboard.press('Enter')
    const added = device.getByTestId('phone-event').last()
    if (!(await added.getByText(calendar, { exact: true }).isVisible())) {
      await added.tap()
      await chooseInMenu(device, `Move to ${calendar}`)
      await added.getByText(calendar, { exact: true }).waitFor()
    }
  }
  return device
}

async function choose(device: Page, row: string, value: string): Promise<void> {
  await button(device, row).tap()
  await chooseInMenu(device, value)
  await expect
    .poll(() => device.getByRole('button', { name: /^(Fendles may|When asked)/ }).allInnerTexts())
    .toContainEqual(expect.stringMatching(new RegExp(`^${row}\\s+${value}$`)))
}

async function connect(device: Page): Promise<void> {
  await visit(device, '/settings')
  await button(device, /^Connections/).tap()
  await button(device, 'Connect Apple Calendar').tap()
  await button(device, /^Apple Calendar/).tap()
  await device.getByText('Refreshed just now').waitFor()
}

async function disconnect(device: Page, choice: string): Promise<void> {
  await visit(device, CONNECTION)
  await button(device, 'Disconnect').tap()
  await device.getByRole('alertdialog').getByRole('button', { name: choice }).tap()
  await button(device, 'Connect Apple Calendar').waitFor()
}

test('reads events from the phone, and syncs changes in both directions', async () => {
  const device = await openPhone('nora', { Home: 'Dinner Friday at 8', Work: 'Review Friday at 9' })
  await connect(device)
  await visit(device, FRIDAY)
  await event(device, 'Review').waitFor()

  await visit(device, CONNECTION)
  await device.getByRole('switch', { name: 'Show Work in Fendles.' }).tap()
  await device.getByRole('switch', { name: 'Show Work in Fendles.', checked: false }).waitFor()
  await visit(device, FRIDAY)
  await event(device, 'Dinner').waitFor()
  await expect.poll(() => event(device, 'Review').count()).toBe(0)

  // The event is renamed on the phone and moved in the app before either side knows about the other change.
  await event(device, 'Dinner').tap()
  await device.getByTestId('event-when-line').last().waitFor()
  const address = device.url()
  await device.goto('/dev/phone')
  await device.getByLabel('Event').fill('Supper')
  await phoneEvent(device, 'Dinner').tap()
  await chooseInMenu(device, 'Rename to “Supper”')
  await phoneEvent(device, 'Supper').waitFor()
  await device.goto(address)
  await device.getByTestId('event-day').last().tap()
  await device.getByTestId('day-2026-12-26').tap()
  await device.getByTestId('when-done').tap()
  await device.getByRole('heading', { name: 'Supper' }).waitFor()
  await device.getByTestId('event-when-line').last().getByText('Saturday 26').waitFor()
  await device.goto('/dev/phone')
  await phoneEvent(device, 'Supper').getByText('Sat 26').waitFor()

  await device.goto(address)
  await device.getByTestId('thing-more').last().tap()
  await device.getByTestId('thing-menu-delete').tap()
  await device.getByText('Delete it there too').tap()
  await expectMessage(device, 'Event deleted')
  // The event is deleted from the phone's calendar once the time for "Undo" has passed.
  await device.clock.setFixedTime(new Date(NOW.getTime() + 60_000))
  await expect.poll(() => readPhoneCalendar(device)).not.toContain('Supper')
  expect(await readPhoneCalendar(device)).toContain('Review')
})

test('keeps notes about events when the events are removed', async () => {
  const device = await openPhone('olga', { Home: 'Dinner Friday at 8' })
  await connect(device)
  await visit(device, FRIDAY)
  await event(device, 'Dinner').tap()
  await device.getByTestId('event-when-line').last().waitFor()
  const eventId = new URL(device.url()).pathname.split('/').at(-1) ?? ''
  const noteId = newId()
  const account = await otherDevice('olga')
  await account.push(noteOp(noteId, { content: 'Bring the plum tart', source: 'text' }), {
    entity: 'item_entity',
    entityId: noteId,
    payload: { entityId: idFrom(eventId) },
  })
  await device.getByText('Bring the plum tart').last().waitFor()

  await disconnect(device, 'Remove the events')
  await visit(device, FRIDAY)
  // "before 7am, nothing" appears once the day's events have been read.
  await device
    .getByText(/nothing$/)
    .first()
    .waitFor()
  await expect.poll(() => event(device, 'Dinner').count()).toBe(0)
  await visit(device, '/notes')
  await device.getByText('Bring the plum tart').last().waitFor()
  await device.goto('/dev/phone')
  await phoneEvent(device, 'Dinner').waitFor()
})

test('another device can disconnect the phone’s calendars, but not choose which ones are shown', async () => {
  const phone = await openPhone('pia', { Home: 'Dinner Friday at 8' })
  await connect(phone)
  const other = await openHome('pia')
  await visit(other, CONNECTION)
  await other.getByText('Reads on your other iPhone').waitFor()
  expect(await other.getByRole('switch', { name: /^Show Home/ }).isDisabled()).toBe(true)
  await disconnect(other, 'Keep the events')
  // The phone learns that the calendar was disconnected, and closes the page automatically.
  await button(phone, 'Connect Apple Calendar').waitFor()
  await visit(other, FRIDAY)
  await event(other, 'Dinner').waitFor()
})

test('says where to allow access to the calendar if it was denied or withdrawn', async () => {
  const device = await openPhone('rosa', { Home: 'Dinner Friday at 8' })
  await choose(device, 'When asked, answers', 'do nothing')
  await visit(device, '/settings/connections')
  await button(device, 'Connect Apple Calendar').tap()
  await device.getByText('Opens Settings, where you can let Fendles see your calendars.').waitFor()

  await device.goto('/dev/phone')
  await choose(device, 'Fendles may', 'read and write')
  await connect(device)
  await device.goto('/dev/phone')
  await choose(device, 'Fendles may', 'do nothing')
  await visit(device, '/settings')
  await button(device, /^Connections.*Needs attention/).tap()
  await button(device, /^Apple Calendar/).tap()
  await device.getByText('Fendles can’t see your calendars. Allow it in Settings.').waitFor()
})
