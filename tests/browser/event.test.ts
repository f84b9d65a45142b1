import { idFrom, newId } from '@fendles/core/ids/recordId'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { noteOp, type TestAccount, thingOp } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { chooseInMenu } from './chooseInMenu'
import { noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'
import { readPhoneCalendar, untilStored } from './storedState'
import { visit } from './visit'

const { openHome, otherDevice } = useDevices()

const NOW = new Date('2026-12-23T11:00:00Z') // A Wednesday.

const page = (device: Page) => device.getByTestId('thing-page').last()
const when = (device: Page) => page(device).getByTestId('event-when-line')
const title = (device: Page) => page(device).getByRole('heading', { level: 1 })

async function addEvent({ push }: TestAccount, event: object): Promise<string> {
  const eventId = newId()
  await push(thingOp(eventId, { kind: 'event', timezone: 'UTC', ...event }))
  return eventId
}

async function choose(device: Page, row: string): Promise<void> {
  await page(device).getByTestId('thing-more').tap()
  await device.getByTestId(`thing-menu-${row}`).tap()
}

async function beginEvent(device: Page, words: string): Promise<void> {
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
  await device.getByRole('button', { name: 'New event' }).tap()
  await device.keyboard.type(words)
}

test('creates an event from typed text with a date, even offline, and shows it on another device', async () => {
  const [device, second] = [await openHome('nora'), await openHome('nora')]
  await device.clock.setFixedTime(NOW)
  await visit(device, '/tasks')
  await beginEvent(device, 'Dinner Friday at 8 for 6 hours')
  await device.getByTestId('event-when').getByText('Fri 25, 8pm – Sat 26, 2am').waitFor()

  await device
    .getByTestId('event-when')
    .getByRole('button', { name: /Change$/ })
    .tap()
  await device.getByTestId('when-startTime').tap()
  await device.getByTestId('hour-19').tap()
  await device.getByTestId('when-endTime').tap()
  await device.getByTestId('hour-19').tap()
  await device.getByTestId('minute-30').tap()
  await device.getByTestId('when-done').tap()
  await device.getByTestId('event-when').getByText('Fri 25, 7–7:30pm').waitFor()
  await untilStored(device, '"startMinute":1140')
  // Opening another page keeps the draft with its text and the chosen time.
  await visit(device, '/')
  await beginEvent(device, '')
  await device.getByTestId('event-when').getByText('Fri 25, 7–7:30pm').waitFor()
  await device.getByTestId('event-send').tap()
  await expectMessage(device, 'Saved · Fri 25, 7–7:30pm')

  await visit(second, '/calendar/day/2026-12-25')
  await second.getByText('Dinner', { exact: true }).filter({ visible: true }).first().waitFor()

  await device.context().setOffline(true)
  await beginEvent(device, 'Brunch saturday 11am')
  await device.keyboard.press('Enter')
  await expectMessage(device, 'Saved · Sat 26, 11am–12pm')
  await device.context().setOffline(false)
  await visit(second, '/calendar/day/2026-12-26')
  await second.getByText('Brunch', { exact: true }).filter({ visible: true }).first().waitFor()

  // New events can't repeat, so the box says so.
  await beginEvent(device, 'Piano every Thursday 5 to 6')
  await device.getByTestId('new-event').getByText('Only once').waitFor()
  await expectMessage(device, 'Only once')
})

test('shows an event’s notes, and its link as plain text if that isn’t a web address', async () => {
  const account = await otherDevice('ana')
  const eventId = await addEvent(account, {
    name: 'Concert',
    startsAt: '2026-12-25T18:00:00.000Z',
    attributes: {
      ticketRef: 'AB12CD',
      link: 'fendles://note/1',
      attendees: [{ name: 'Ana', isSelf: true, answer: 'accepted' }],
    },
  })
  const noteId = newId()
  await account.push(noteOp(noteId, { content: 'Bring the scores', source: 'text' }), {
    entity: 'item_entity',
    entityId: noteId,
    payload: { entityId: idFrom(eventId) },
  })
  const device = await openHome('ana')
  await visit(device, `/thing/${eventId}`)
  await page(device).getByText('Bring the scores').waitFor()
  await page(device).getByTestId('event-code').getByText('AB12CD').waitFor()
  expect(await page(device).getByTestId('event-link').getAttribute('role')).toBeNull()
  await page(device).getByTestId('event-guests').tap()
  await device.getByTestId('guests-sheet').getByText('Ana (you)').waitFor()
})

test('sets an event’s date, renames, copies, deletes and restores it', async () => {
  const eventId = await addEvent(await otherDevice('ben'), { name: 'Picnic', timezone: null })
  const device = await openHome('ben')
  await device.clock.setFixedTime(NOW)
  await visit(device, `/thing/${eventId}`)
  await when(device).getByText('No date yet').waitFor()
  await page(device).getByTestId('event-add-date').tap()
  // The Down key moves to the next week, and Tab leaves the calendar.
  await device.getByTestId('day-2026-12-23').press('ArrowDown')
  await device.keyboard.press('Enter')
  await device.keyboard.press('Tab')
  await device.keyboard.press('Enter')
  await when(device).getByText('Wednesday 30 December').waitFor()

  await title(device).getByRole('button').tap()
  await device.getByTestId('rename-thing').getByRole('textbox').fill('Winter picnic')
  await device.getByTestId('rename-thing-save').tap()
  await title(device).getByText('Winter picnic').waitFor()

  await keepUndoVisible(device)
  await choose(device, 'copy')
  await device.getByTestId('app-message').getByText('Open').tap()
  await title(device).getByText('Winter picnic (copy)').waitFor()

  await choose(device, 'delete')
  await expectMessage(device, 'Event deleted')
  await device.getByTestId('app-message').getByText('Undo').tap()
  await expectMessage(device, 'The event is back')
})

test('sets the place of an event to one that isn’t saved yet', async () => {
  const eventId = await addEvent(await otherDevice('pia'), { name: 'Holiday' })
  const device = await openHome('pia')
  await visit(device, `/thing/${eventId}`)
  await page(device).getByTestId('event-add-place').tap()
  await device.getByRole('textbox', { name: 'Search your places' }).fill('Lisbon')
  await device.getByText('Find a place').tap()
  await expectMessage(device, 'result')
  await device.getByTestId('place-hit').first().tap()
  await page(device).getByTestId('event-place').getByText('Lisbon').waitFor()
})

test('a renamed occurrence keeps its name when the whole series is renamed', async () => {
  const seriesId = await addEvent(await otherDevice('cleo'), {
    name: 'Choir',
    startsAt: '2026-12-24T18:00:00.000Z',
    repeatRule: 'FREQ=DAILY;COUNT=3',
  })
  const device = await openHome('cleo')
  await device.clock.setFixedTime(NOW)
  const rename = async (name: string, scope: string) => {
    await title(device).getByRole('button').tap()
    await device.getByTestId('rename-thing').getByRole('textbox').fill(name)
    // Uses the keyboard, because the menu opens where the button was, and a second tap there would be a double tap.
    await device.getByTestId('rename-thing-save').press('Enter')
    await chooseInMenu(device, scope)
    await title(device).getByText(name, { exact: true }).waitFor()
  }
  await visit(device, '/calendar/day/2026-12-25')
  await device
    .getByTestId('day-2026-12-25')
    .getByRole('link', { name: /^Choir/ })
    .tap()
  await when(device).getByText('Friday 25 December').waitFor()
  await title(device).getByRole('button').tap()
  await device.getByTestId('rename-thing').getByRole('textbox').fill('Concert')
  await device.getByTestId('rename-thing-save').press('Enter')
  const question = device.getByRole('button', { name: 'Only this event' })
  await question.waitFor()
  await device.keyboard.press('Escape')
  await question.waitFor({ state: 'detached' })
  // Closing the question brings back the sheet with the typed name.
  await expect
    .poll(() => device.getByTestId('rename-thing').getByRole('textbox').inputValue())
    .toBe('Concert')
  await device.getByTestId('rename-thing-save').press('Enter')
  await chooseInMenu(device, 'Only this event')
  await title(device).getByText('Concert', { exact: true }).waitFor()
  await visit(device, `/thing/${seriesId}`)
  await title(device).getByText('Choir', { exact: true }).waitFor()
  await rename('Singing', 'All events')
  await visit(device, '/calendar/day/2026-12-26')
  await device.getByText('Singing', { exact: true }).filter({ visible: true }).first().waitFor()
  await visit(device, '/calendar/day/2026-12-25')
  await device.getByText('Concert', { exact: true }).filter({ visible: true }).first().waitFor()
})

test('adds a note to one occurrence of a series or to all of them', async () => {
  const seriesId = await addEvent(await otherDevice('eli'), {
    name: 'Choir',
    startsAt: '2026-12-22T18:00:00.000Z',
    repeatRule: 'FREQ=DAILY;COUNT=5',
  })
  const device = await openHome('eli')
  await device.clock.setFixedTime(NOW)
  // The address names only the series, so its next occurrence is shown.
  await visit(device, `/thing/${seriesId}`)
  await when(device).getByText('Wednesday 23 December').waitFor()
  const addNote = async (words: string, scope: string) => {
    await page(device).getByTestId('thing-add-note').tap()
    await chooseInMenu(device, scope)
    await noteTextOf(device).pressSequentially(words)
    await device.goBack()
    await page(device).getByText(words).waitFor()
  }
  await addNote('Bring the scores', 'All events')
  await addNote('Ana is ill', 'Only this event')

  await visit(device, '/calendar/day/2026-12-25')
  await device
    .getByTestId('day-2026-12-25')
    .getByRole('link', { name: /^Choir/ })
    .tap()
  await when(device).getByText('Friday 25 December').waitFor()
  await page(device).getByText('Bring the scores').waitFor()
  expect(await page(device).getByText('Ana is ill').count()).toBe(0)
})

test('deletes one or all events of a series from the list of events, where it is a single row', async () => {
  const startsAt = '2026-12-22T18:00:00.000Z'
  await addEvent(await otherDevice('ines'), { name: 'Choir', startsAt, repeatRule: 'FREQ=DAILY' })
  const device = await openHome('ines')
  await visit(device, '/library/events')
  const row = device.getByTestId(/^thing-row-/).filter({ hasText: /Choir.*repeats/s })
  const remove = async (scope: string) => {
    await row.click({ button: 'right' })
    await chooseInMenu(device, 'Delete')
    await chooseInMenu(device, scope)
    await expectMessage(device, 'Event deleted')
  }
  await remove('Only this event')
  await remove('All events')
  await row.waitFor({ state: 'detached' })
})

test('copies a new event to the selected calendar on the phone', async () => {
  const device = await openHome('dora')
  await device.clock.setFixedTime(NOW)
  await visit(device, '/dev/phone')
  await device.getByLabel('New calendar').fill('Family')
  await device.keyboard.press('Enter')
  await device.getByText('Family', { exact: true }).filter({ visible: true }).first().waitFor()
  await visit(device, '/settings/connections')
  await device.getByRole('button', { name: 'Connect Apple Calendar' }).tap()
  await device.getByRole('button', { name: /^Apple Calendar/ }).tap()
  await device.getByText('Refreshed just now').waitFor()

  await visit(device, '/calendar')
  await beginEvent(device, 'Dinner Friday at 8')
  await device.getByRole('button', { name: 'Calendar: Fendles. Change' }).tap()
  await device.getByTestId('calendar-choice').getByText('Family').tap()
  await device.getByRole('button', { name: 'Calendar: Family. Change' }).waitFor()
  await device.getByTestId('event-send').tap()
  await expectMessage(device, 'Saved · Fri 25, 8–9pm')
  // Deleting an event only asks about the phone's calendar if the event has been copied there.
  await expect.poll(() => readPhoneCalendar(device)).toContain('Dinner')

  await visit(device, '/library/events')
  await device.getByText('Dinner', { exact: true }).click({ button: 'right' })
  await device.getByRole('button', { name: 'Delete', exact: true }).tap()
  await device.getByText('Keep it there').tap()
  await expectMessage(device, 'Event deleted')
})
