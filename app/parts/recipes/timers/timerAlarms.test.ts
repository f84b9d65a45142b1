import { createPageClock } from '@fendles/app/base/platform/clock/pageClock'
import type { Alarm } from '@fendles/app/base/platform/notifications/alarmPort'
import { openAlarms } from '@fendles/app/base/platform/notifications/openAlarms'
import type { TimerRecord } from '@fendles/client/recipes/timersRead'
import { newId } from '@fendles/core/ids/recordId'
import type { ClockReading, RecipeTimer } from '@fendles/core/recipes/records/recordContents'
import { testRecord, testTimer } from '@fendles/core/recipes/records/testRecords'
import { createCountdowns } from '@fendles/core/recipes/timers/countdowns'
import { applyTimerChange, type TimerChange } from '@fendles/core/recipes/timers/timerChange'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { planTimerAlarms } from './timerAlarms'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

let startedAt = 0
/** The timer's record, as synced to all devices. */
let timer: TimerRecord
/** "browser end 10" means that the browser showed the end of the timer after ten minutes. */
let alerts: string[] = []
let closing: (() => void)[] = []

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-12-24T18:00:00Z') })
  startedAt = performance.now()
  alerts = []
  closing = []
  timer = recordOf(testTimer())
})
afterEach(() => {
  for (const close of closing) close()
  vi.useRealTimers()
})

const recordOf = (content: RecipeTimer): TimerRecord => ({
  ...testRecord('timer', content),
  content,
})
const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * MINUTE)
const setClock = (milliseconds: number) => vi.setSystemTime(Date.now() + milliseconds)

/** A device whose list of alarms is kept when the app is closed. */
function openDevice(name: string) {
  let list: Alarm[] = []
  const inTurn = createSerialQueue()

  /** What can ring: a page, or the phone itself. */
  function openRinger() {
    const alarms = openAlarms({
      read: () => list,
      write: (next) => {
        list = next
      },
      inTurn,
      ring: () => alerts.push('ring'),
      show: ({ id }) => {
        const passed = (performance.now() - startedAt) / MINUTE
        alerts.push(`${name} ${id.split(':')[2]} ${Math.round(passed * 10) / 10}`)
      },
    })
    closing.push(alarms.close)
    return alarms
  }

  /** The app with an open library. */
  function openApp(alarms: ReturnType<typeof openRinger>, { bootId = null as string | null } = {}) {
    const [processId, readClock, countdowns] = [newId(), createPageClock(), createCountdowns()]
    const clock = (): ClockReading => ({
      deviceId: name,
      processId,
      bootId,
      monotonicMilliseconds: readClock(),
      wallTime: new Date().toISOString(),
    })
    const plan = () => {
      const now = clock()
      const { state, alertDeviceId } = timer.content
      return planTimerAlarms(alarms, {
        timers: state === 'running' && alertDeviceId === name ? [timer] : [],
        secondsLeft: ({ id, content }) => countdowns(id, content, now),
        now: Date.now(),
        areAllTimers: true,
      })
    }
    const checking = setInterval(plan, 5000)
    closing.push(() => clearInterval(checking))
    return {
      plan,
      async change(change: TimerChange) {
        timer = recordOf(applyTimerChange(timer.content, change, clock()))
        await plan()
      },
      kill: () => clearInterval(checking),
    }
  }
  return { openRinger, openApp }
}

/** A browser with one page, where a timer of ten minutes has just started. */
async function startCooking() {
  const browser = openDevice('browser')
  const page = browser.openRinger()
  const app = browser.openApp(page)
  await app.change('start')
  return {
    browser,
    page,
    app,
    closePage() {
      app.kill()
      page.close()
    },
  }
}

const ONCE_IN_TIME = ['ring', 'browser end 10']

test.each<[string, () => Promise<unknown>, string[]]>([
  ['a timer rings on time while its page is open', startCooking, ONCE_IN_TIME],
  [
    'a timer rings on time after its page was reloaded',
    async () => {
      const { browser, closePage } = await startCooking()
      await minutes(4)
      closePage()
      browser.openApp(browser.openRinger())
    },
    ONCE_IN_TIME,
  ],
  [
    'a timer rings in another page if its own page was closed',
    async () => {
      const { browser, closePage } = await startCooking()
      // The other page has no open library.
      browser.openRinger()
      await minutes(4)
      closePage()
    },
    ONCE_IN_TIME,
  ],
  [
    'a timer rings only once if several pages are open',
    async () => {
      const { browser } = await startCooking()
      browser.openRinger()
      browser.openRinger()
    },
    ONCE_IN_TIME,
  ],
  [
    'a timer rings late if no page was open when it ended',
    async () => {
      const { browser, closePage } = await startCooking()
      closePage()
      await minutes(12)
      browser.openApp(browser.openRinger())
    },
    ['ring', 'browser end 12'],
  ],
  [
    'a timer that ended hours ago shows a message without ringing',
    async () => {
      const { browser, closePage } = await startCooking()
      closePage()
      await minutes(200)
      browser.openApp(browser.openRinger())
    },
    ['browser end 200'],
  ],
  [
    'a timer rings on time even if the clock is set back',
    async () => {
      await startCooking()
      await minutes(4)
      setClock(-HOUR)
    },
    ONCE_IN_TIME,
  ],
  [
    'a timer rings on time even if the clock is set back after a reload',
    async () => {
      const { browser, closePage } = await startCooking()
      await minutes(2)
      closePage()
      browser.openApp(browser.openRinger())
      await minutes(2)
      setClock(-HOUR)
    },
    ONCE_IN_TIME,
  ],
  [
    'a timer that ended while the device was asleep rings when it wakes up',
    async () => {
      await startCooking()
      await minutes(4)
      // The page's own clock stood still while the device was asleep.
      setClock(8 * MINUTE)
    },
    ['ring', 'browser end 4.1'],
  ],
])('%s', async (_title, cook, expected) => {
  await cook()
  await minutes(100)
  expect(alerts).toEqual(expected)
})

test('rings on time after the phone was restarted, even while the app is closed', async () => {
  const phone = openDevice('phone')
  const system = phone.openRinger()
  const app = phone.openApp(system, { bootId: 'first' })
  await app.change('start')
  app.kill()
  await minutes(5)
  const next = phone.openApp(system, { bootId: 'second' })
  await next.plan()
  next.kill()
  await minutes(100)
  expect(alerts).toEqual(['ring', 'phone end 10'])
})

test('rings twice for "8 to 10 minutes"; a pause or an added minute delays the second alarm', async () => {
  timer = recordOf(testTimer({ checkSeconds: 480 }))
  const { app } = await startCooking()
  await minutes(9)
  expect(alerts).toEqual(['ring', 'browser check 8'])
  await app.change('pause')
  await minutes(20)
  await app.change('resume')
  await app.change('add_minute')
  await minutes(60)
  expect(alerts).toEqual(['ring', 'browser check 8', 'ring', 'browser end 31'])
})

test('rings on the device that resumed the timer, not on the one that started it', async () => {
  const { app } = await startCooking()
  const phone = openDevice('phone')
  const onPhone = phone.openApp(phone.openRinger())
  await minutes(5)
  await onPhone.change('pause')
  await minutes(20)
  expect(alerts).toEqual([])
  await onPhone.change('resume')
  await app.plan()
  await minutes(20)
  expect(alerts).toEqual(['ring', 'phone end 30'])
})

test('restores the alarm after a refused change, and never rings after signing out', async () => {
  const { app, page } = await startCooking()
  const before = timer
  await app.change('cancel')
  expect(await page.planned()).toEqual([])
  timer = before
  await app.plan()
  await minutes(11)
  expect(alerts).toEqual(ONCE_IN_TIME)

  await app.change('restart')
  app.kill()
  await page.removeAll()
  await minutes(60)
  expect(alerts).toEqual(ONCE_IN_TIME)
})
