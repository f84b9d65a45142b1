import { formatDayKey, shiftDay } from '@fendles/core/dates/dayKeys'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectMessage, keepUndoVisible } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { chooseInMenu } from './chooseInMenu'
import { drag } from './drag'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()
const dayAhead = (days: number) => shiftDay(formatDayKey(new Date()), days)

async function openDay(page: Page, days: number): Promise<Locator> {
  await page.waitForURL((url) => url.pathname !== '/sign-in')
  await page.getByTestId('home').waitFor()
  await visit(page, `/calendar/day/${dayAhead(days)}`)
  return dayPage(page, days)
}

const dayPage = (page: Page, days: number) => page.getByTestId(`day-${dayAhead(days)}`)

test('shows overlapping events side by side, and an event past midnight on both days', async () => {
  const page = await openSample()
  const busy = await openDay(page, 6)
  // Wait until the whole day has loaded, because rows that load late would move the events.
  await busy
    .getByText(/nothing$/)
    .first()
    .waitFor()
  const together = [/^Parents’ evening/, /^Yard meeting/, /^Talk on city trees/]
  const frames = await Promise.all(
    together.map((name) => boxAtRest(busy.getByRole('link', { name }))),
  )
  const [first, second, third] = frames.sort((a, b) => a.x - b.x)
  expect([second?.y, third?.y]).toEqual([first?.y, first?.y])
  expect(second?.x).toBeGreaterThanOrEqual((first?.x ?? 0) + (first?.width ?? 0))
  expect(third?.x).toBeGreaterThanOrEqual((second?.x ?? 0) + (second?.width ?? 0))

  await visit(page, `/calendar/day/${dayAhead(4)}`)
  const party = { name: /^Farewell party for Petter/ }
  await dayPage(page, 4).getByRole('link', party).waitFor()
  await drag(page, { from: 500, to: 500, x: 350, toX: 40 })
  await page.waitForURL(`**/${dayAhead(5)}`)
  await page.reload()
  const top = async (part: Locator) => (await boxAtRest(part)).y
  const hour = dayPage(page, 5).getByTestId('hour-1')
  // Wait until the day has scrolled to its first event.
  await expect
    .poll(async () => (await top(hour)) - (await top(dayPage(page, 5).getByRole('link', party))))
    .toBeGreaterThan(0)
})

test('moves one occurrence of a series or all of them, and undoes the move', async () => {
  const page = await openSample()
  const choirDay = await openDay(page, 3)
  await keepUndoVisible(page)
  const choir = { name: /^Choir/ }
  const moveToTomorrow = async (answer: string) => {
    await choirDay.getByRole('link', choir).click({ button: 'right' })
    await page.getByRole('button', { name: /^Move to tomorrow/ }).tap()
    await chooseInMenu(page, answer)
    await expectMessage(page, 'Moved to tomorrow')
    await choirDay.getByRole('link', choir).waitFor({ state: 'detached' })
  }
  await moveToTomorrow('Only this event')
  // The message with "Undo" moves up when something opens at the bottom of the screen.
  const undo = page.getByText('Undo', { exact: true })
  await page.getByRole('button', { name: 'Add', exact: true }).tap()
  await expect.poll(async () => (await boxAtRest(undo)).y).toBeLessThan(200)
  await page.keyboard.press('Escape')
  await undo.tap()
  await choirDay.getByRole('link', choir).waitFor()

  await moveToTomorrow('All events')
  // Tomorrow is two pages back from this day.
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('ArrowLeft')
  await dayPage(page, 1).getByRole('link', choir).waitFor()
  await page.getByText('Undo', { exact: true }).tap()
  await dayPage(page, 1).getByRole('link', choir).waitFor({ state: 'detached' })
})

test('offers to keep a deleted event in the phone’s calendar, and has no menu for read-only events', async () => {
  const page = await openSample()
  const day = await openDay(page, 3)
  await keepUndoVisible(page)
  const haircuts = day.getByRole('link', { name: /^Haircuts, all of us/ })
  await haircuts.click({ button: 'right' })
  await page.getByRole('button', { name: 'Delete', exact: true }).tap()
  await page.getByText('Keep it there', { exact: true }).tap()
  await haircuts.waitFor({ state: 'detached' })
  await page.getByText('Undo', { exact: true }).tap()
  await haircuts.waitFor()

  await visit(page, `/calendar/day/${dayAhead(1)}`)
  const schoolEvent = dayPage(page, 1).getByRole('link', { name: /^Outdoor day/ })
  await schoolEvent.click({ button: 'right' })
  // Read-only events have no menu, so the next click opens the event.
  await schoolEvent.click()
  await page.waitForURL('**/thing/*')
})

test('shows a task on the day it is due, even if it is done earlier', async () => {
  const page = await openSample()
  const tomorrow = await openDay(page, 1)
  const task = 'Measure the window niche again'
  await tomorrow.getByRole('checkbox', { name: `Mark done, ${task}` }).press('Space')
  await tomorrow.getByRole('button', { name: 'Done, 1' }).press('Enter')
  await tomorrow.getByRole('checkbox', { name: `Reopen, ${task}` }).press('Space')
  await tomorrow.getByRole('checkbox', { name: `Mark done, ${task}` }).waitFor()
})

test('remembers the zoom of the day view, and creates an event by tapping a free hour', async () => {
  const page = await openSample()
  const day = await openDay(page, 1)
  const height = async () => (await boxAtRest(day.getByTestId('hour-9'))).height
  await expect.poll(height).toBe(44)
  await page.keyboard.press('+')
  await expect.poll(height).toBe(55)

  await day.getByTestId('hour-9').tap()
  await page.getByText(/, 9–10am$/).waitFor()
  await page.keyboard.type('Sauna')
  await page.keyboard.press('Enter')
  await day.getByRole('link', { name: 'Sauna, 9–10am' }).waitFor()
  await page.reload()
  await expect.poll(height).toBe(55)
})
