import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage, withdrawOffer } from '@fendles/app/base/frame/appMessage'
import type { ClosingStep } from '@fendles/app/base/library/createPhoneRuntime'
import { followRead } from '@fendles/app/base/library/followRead'
import { firstTouch } from '@fendles/app/base/platform/notifications/alarmSound'
import { alarms } from '@fendles/app/base/platform/notifications/alarms'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { runningTimersRead, timersOf } from '@fendles/client/recipes/timersRead'
import { FORGOTTEN_AFTER_MS } from '@fendles/core/recipes/timers/shownTimers'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { AppState } from 'react-native'
import { keepInTimerMessage, showTimerMessage, UNTIL_ANSWERED } from './showTimerMessage'
import { MAX_TIME_DIFFERENCE_MS, planTimerAlarms } from './timerAlarms'
import { readTimerClock, secondsLeftOf } from './timerClock'

/** Check regularly, because people may change the system time or allow notifications while a timer runs. */
const CHECK_INTERVAL_MS = 5000

const inTurn = createSerialQueue()

/** Keeps this device's alarms up to date while the library is open. Alarms still ring after it is closed. */
export function scheduleTimerAlarms(client: LibraryClient): () => void {
  const running = followRead(client, runningTimersRead())
  let isOver = false
  let isMessageRestored = false

  async function plan(): Promise<void> {
    if (isOver || !running.isRead()) return
    const clock = await readTimerClock()
    if (isOver) return
    const now = Date.parse(clock.wallTime)
    const { firstLoadComplete } = client.status.getSnapshot()
    const wanted = await planTimerAlarms(alarms, {
      timers: timersOf(running.rows()).filter(
        ({ content }) => content.alertDeviceId === clock.deviceId,
      ),
      secondsLeft: ({ id, content }) => secondsLeftOf(id, content, clock),
      now,
      areAllTimers: firstLoadComplete,
    })
    if (firstLoadComplete) {
      const rung = wanted.filter(({ at }) => at < now + MAX_TIME_DIFFERENCE_MS)
      keepInTimerMessage(({ id }) => rung.some((alarm) => alarm.id === id))
      // Alarms ring only once, so after a reload nothing else would mention them.
      if (!isMessageRestored) {
        showTimerMessage(...rung.filter(({ at }) => at > now - FORGOTTEN_AFTER_MS))
      }
      isMessageRestored = true
    }
    if (wanted.some(({ at }) => at > now)) askForTouch()
  }
  const planSoon = () => void inTurn(plan).catch(report)

  const looking = setInterval(() => {
    if (running.rows().length > 0) planSoon()
  }, CHECK_INTERVAL_MS)
  const returning = AppState.addEventListener('change', (state) => {
    if (state === 'active') planSoon()
  })
  const stopReading = running.subscribe(planSoon)
  planSoon()
  return () => {
    isOver = true
    clearInterval(looking)
    returning.remove()
    stopReading()
  }
}

/** Removes the alarms if the library is deleted. If it is only closed, its timers keep running. */
export const forgetTimers: ClosingStep = (how) => {
  if (how === 'cleared') removeTimerAlarms()
}

/** The next person who uses this device must not hear alarms for somebody else's recipe. */
export function removeTimerAlarms(): void {
  void inTurn(alarms.removeAll).catch(report)
}

let isAsking = false

/** After a reload, browsers stay silent until the person touches the page. */
function askForTouch(): void {
  const touch = isAsking ? null : firstTouch()
  if (!touch) return
  isAsking = true
  const action = { label: 'OK', onPress() {} }
  const text = 'Tap once, so that your timers can ring'
  showMessage({ ...UNTIL_ANSWERED, text, action })
  void touch.then(() => {
    isAsking = false
    withdrawOffer(action)
  })
}

function report(error: unknown): void {
  appLog.error('timers.plan', { cause: String(error) })
}
