import { parsedJson } from '@fendles/core/values/parsedJson'
import { clockNow } from '../clock/clock'
import { type Alarm, type AlarmPort, alarmData } from './alarmPort'
import { firstTouch, ring } from './alarmSound'
import { notifications } from './notifications'
import { openAlarms } from './openAlarms'

const LIST = 'fendles.alarms'

// If the app is open in several tabs, only one rings. Silent and hidden tabs wait, so that another can ring first.

/** For tabs that can't play sounds, because nobody has interacted with them yet. */
const SILENT_DELAY_MS = 1000
const HIDDEN_DELAY_MS = 500

let show = (_alarm: Alarm) => {}

/**
 * All tabs share the list of alarms, because any of them can ring. The tab that removes an alarm from the list is the
 * one that rings.
 */
const {
  reschedule,
  close: _close,
  ...sharedAlarms
} = openAlarms({
  read: () => {
    const alarms = parsedJson(localStorage.getItem(LIST) ?? '[]')
    return Array.isArray(alarms) ? alarms : []
  },
  write: (alarms) => localStorage.setItem(LIST, JSON.stringify(alarms)),
  inTurn: (work) => navigator.locks.request(LIST, work),
  letOthersRing() {
    const delay =
      (firstTouch() ? SILENT_DELAY_MS : 0) +
      (document.visibilityState === 'visible' ? 0 : HIDDEN_DELAY_MS)
    return new Promise((resolve) => setTimeout(resolve, delay))
  },
  ring: () => void ring(),
  show(alarm) {
    show(alarm)
    void notify(alarm)
  },
})
addEventListener('storage', ({ key }) => {
  if (key === LIST) reschedule()
})

export const alarms: AlarmPort = {
  ...sharedAlarms,
  onRing(callback) {
    show = callback
  },
}

async function notify(alarm: Alarm): Promise<void> {
  if ((await notifications.permission()) !== 'granted') return
  const notification = { ...alarm, data: alarmData(alarm) }
  const instant = new Date(clockNow()).toISOString()
  await notifications.plan(notification, { instant, clock: null })
}
