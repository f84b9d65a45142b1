import { formatDayKey, shiftDay, shiftMonth } from '@fendles/core/dates/dayKeys'
import { monthName } from '@fendles/core/dates/dayWording'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { timelineRowHeight } from '../../app/features/calendar/timeline/timelineLayout'
import { boxAtRest } from './boxAtRest'
import { useSample } from './openSample'
import { untilStored } from './storedState'

const openSample = useSample()
const today = formatDayKey(new Date())
const DAY_ROW = timelineRowHeight(1)
const cell = (page: Page, day: string) => page.getByTestId(`month-day-${day}`)

async function openCalendar(): Promise<Page> {
  const page = await openSample()
  await page.getByRole('tab', { name: 'Calendar' }).tap()
  await page.getByTestId('month-event').first().waitFor()
  // Wait until this strip above the tabs has disappeared, because it makes the weeks smaller.
  await page.getByTestId('sync-strip').waitFor({ state: 'detached' })
  return page
}

test('zooms the month view by pinching, with the wheel and with keys, and remembers the zoom', async () => {
  const page = await openCalendar()
  const height = async () => Math.round((await cell(page, today).boundingBox())?.height ?? 0)
  const heightWithNames = await height()

  await page.keyboard.press('+')
  await expect.poll(height).toBeGreaterThan(1.5 * heightWithNames)
  const heightWithTimes = await height()

  await page.mouse.move(200, 450)
  await page.keyboard.down('Control')
  await page.mouse.wheel(0, 400)
  await page.keyboard.up('Control')
  await expect.poll(height).toBeLessThan(heightWithNames)

  // On a busy machine, the browser can miss part of the gesture, so repeat it if necessary.
  const heightAfterSpreading = async () => {
    if ((await height()) < heightWithTimes) await spreadFingers(page)
    return height()
  }
  await expect
    .poll(heightAfterSpreading, { interval: 1000 })
    .toBeGreaterThanOrEqual(heightWithTimes)
  await untilStored(page, 'pref_calendar_month_step 3')
  // Wait until the weeks have stopped moving.
  await cell(page, today).tap({ trial: true })
  const kept = await height()
  await page.reload()
  await page.getByTestId('month-event').first().waitFor()
  await expect.poll(height).toBe(kept)
})

test('zooms the month view with reduced motion', async () => {
  const page = await openCalendar()
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.reload()
  await page.getByTestId('month-event').first().waitFor()
  const height = async () => (await cell(page, today).boundingBox())?.height
  const before = Number(await height())
  await page.keyboard.press('-')
  await expect.poll(height).toBeLessThan(before)
})

test('offers to reload if the server no longer has the files of this version', async () => {
  const page = await openSample()
  await page.route('**/repeatEngine-*.js', (route) => route.fulfill({ status: 404 }))
  await page.reload()
  await page.getByRole('tab', { name: 'Calendar' }).tap()
  await page.getByText('Fendles was updated').waitFor()
  await page.unroute('**/repeatEngine-*.js')
  await page.getByRole('button', { name: 'Reload' }).tap()
  await page.getByTestId('month-event').getByText('Choir').first().waitFor()
})

test('doesn’t hide today behind the tab bar at the end of a month on a small phone', async () => {
  const page = await openSample()
  await page.setViewportSize({ width: 320, height: 480 })
  await page.clock.setFixedTime(new Date('2026-12-28T10:00:00Z'))
  await page.reload()
  const tab = page.getByRole('tab', { name: 'Calendar' })
  await tab.tap()
  const day = await boxAtRest(cell(page, '2026-12-28'))
  expect(day.y + day.height).toBeLessThan((await boxAtRest(tab)).y)
})

test('opens a month from the year view, and returns to today with one tap', async () => {
  const page = await openCalendar()
  const title = page.getByTestId('calendar-title')
  const month = today.slice(0, 7)
  const later = shiftMonth(month, 12)
  await title.tap()
  await page.getByRole('button', { name: /, this month, .*event/ }).waitFor()
  await page.getByRole('button', { name: 'Next year' }).tap()
  await page.getByTestId(`year-${later}`).tap()
  await expect.poll(() => title.getAttribute('aria-label')).toContain(later.slice(0, 4))
  await cell(page, `${later}-01`).waitFor()

  await page.getByTestId('calendar-today').tap()
  await expect
    .poll(() => title.getAttribute('aria-label'))
    .toContain(`${monthName(month)} ${month.slice(0, 4)}`)
  await cell(page, today).waitFor()
})

test('opens a day with the keyboard, and shows the same day after switching between month and timeline', async () => {
  const page = await openCalendar()
  await cell(page, today).focus()
  for (const key of ['PageDown', 'End', 'PageUp', 'ArrowRight']) await page.keyboard.press(key)
  const tomorrow = cell(page, shiftDay(today, 1))
  expect(await tomorrow.evaluate((day) => getComputedStyle(day).outlineStyle)).toBe('solid')
  await page.keyboard.press('Enter')
  await page.waitForURL(`**/calendar/day/${shiftDay(today, 1)}`)
  await page.goBack()
  await expect.poll(() => tomorrow.evaluate((day) => day === document.activeElement)).toBe(true)

  await page.getByRole('tab', { name: 'Timeline' }).tap()
  const row = page.getByTestId(`timeline-day-${today}`)
  await expect.poll(async () => (await row.boundingBox())?.x).toBe(0)
  const focus = () => page.evaluate(() => document.activeElement?.getAttribute('data-testid'))
  await row.focus()
  await page.keyboard.press('ArrowDown')
  expect(await focus()).toBe(`timeline-day-${shiftDay(today, 1)}`)
  // The Tab key leaves the list, which has no end that anybody could reach.
  await page.keyboard.press('Tab')
  expect(await focus()).toMatch(/^tab-/)
  await page.mouse.move(200, 450)
  await page.mouse.wheel(0, 60 * DAY_ROW)
  await boxAtRest(page.getByTestId(`timeline-day-${shiftDay(today, 60)}`))
  await page.getByRole('tab', { name: 'Month' }).tap()
  await expect.poll(() => isInView(page, shiftDay(today, 60))).toBe(true)
  await page.getByTestId('calendar-today').tap()
  await page.getByRole('tab', { name: 'Timeline' }).tap()
  await row.tap()
  await page.waitForURL(`**/calendar/day/${today}`)
})

test('returns from a day to its month, and to today with a tap on the Calendar tab', async () => {
  const page = await openCalendar()
  let later = today
  const wheelOn = async () => {
    await page.mouse.wheel(0, 400)
    later = (await dayUnderMouse(page)) ?? later
    return later > shiftMonth(today.slice(0, 7), 4)
  }
  await page.mouse.move(200, 450)
  await expect.poll(wheelOn).toBe(true)
  await cell(page, later).tap()
  await page.waitForURL(`**/calendar/day/${later}`)
  await page.goBack()
  await expect.poll(() => isInView(page, later)).toBe(true)

  // Wait for the day's page to close. Before that, tapping the tab would only close that page.
  await page.getByTestId('day-body').waitFor({ state: 'detached' })
  await page.getByRole('tab', { name: 'Calendar' }).tap()
  await expect.poll(() => isInView(page, today)).toBe(true)
})

test('draws no frames while nobody touches the calendar', async () => {
  const page = await openCalendar()
  const framesOfASecond = () =>
    page.evaluate(async () => {
      const draw = globalThis.requestAnimationFrame
      let frames = 0
      globalThis.requestAnimationFrame = (run) => {
        frames += 1
        return draw(run)
      }
      await new Promise((end) => setTimeout(end, 1000))
      globalThis.requestAnimationFrame = draw
      return frames
    })
  await expect.poll(framesOfASecond).toBe(0)
})

/** Whether the day is visible between the title and the tab bar. */
async function isInView(page: Page, day: string): Promise<boolean> {
  const { y = -1 } =
    (await cell(page, day)
      .boundingBox({ timeout: 1000 })
      .catch(() => null)) ?? {}
  return y > 150 && y < 740
}

const dayUnderMouse = (page: Page) =>
  page.evaluate(() => {
    const day = document
      .elementFromPoint(200, 450)
      ?.closest<HTMLElement>('[data-testid^=month-day]')
    return day?.dataset.testid?.replace('month-day-', '')
  })

async function spreadFingers(page: Page): Promise<void> {
  const phone = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', apart: number) =>
    phone.send('Input.dispatchTouchEvent', {
      type,
      touchPoints:
        type === 'touchEnd'
          ? []
          : [
              { x: 200, y: 450 - apart },
              { x: 200, y: 450 + apart },
            ],
    })
  await touch('touchStart', 30)
  for (const apart of [35, 60, 90, 130, 150]) await touch('touchMove', apart)
  await touch('touchEnd', 0)
}
