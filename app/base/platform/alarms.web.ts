import { parsedJson } from '@fendles/core/values/parsedJson'
import { type Alarm, type AlarmPort, alarmData } from './alarmPort'
import { ring } from './alarmSound'
import { clockNow } from './clock'
import { notifications } from './notifications'
import { openAlarms } from './openAlarms'

const LIST = 'fendles.alarms'
/** Browsers keep a page silent until somebody has touched it. */
const SILENT_DELAY_MS = 1000
const HIDDEN_DELAY_MS = 500

let show = (_alarm: Alarm) => {}

/**
 * Only one page has the library, but any of them can ring: they share the list, and whichever takes an
 * alarm off it rings.
 */
const {
  waitAnew,
  close: _close,
  ...list
} = openAlarms({
  read: () => {
    const alarms = parsedJson(localStorage.getItem(LIST) ?? '[]')
    return Array.isArray(alarms) ? alarms : []
  },
  write: (alarms) => localStorage.setItem(LIST, JSON.stringify(alarms)),
  inTurn: (work) => navigator.locks.request(LIST, work),
  letOthersRing() {
    // Older browsers don't tell.
    const isSilent = navigator.userActivation?.hasBeenActive === false
    const delay =
      (isSilent ? SILENT_DELAY_MS : 0) +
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
  if (key === LIST) waitAnew()
})

export const alarms: AlarmPort = {
  ...list,
  onRing(shown) {
    show = shown
  },
}

async function notify(alarm: Alarm): Promise<void> {
  if ((await notifications.permission()) !== 'granted') return
  const notification = { ...alarm, data: alarmData(alarm) }
  const instant = new Date(clockNow()).toISOString()
  await notifications.plan(notification, { instant, clock: null })
}
