import { callAt, clockNow } from '../clock/clock'
import type { Alarm } from './alarmPort'

/** Checks regularly, because timers pause while the device sleeps and don't notice when the clock is changed. */
const CHECK_INTERVAL_MS = 5000
/** If the app is opened later than this after an alarm, it shows the alarm without ringing. */
const MAX_RING_DELAY_MS = 10 * 60_000

type Ports = {
  /** In browsers, all windows of the app share the list. */
  read(): Alarm[]
  write(alarms: Alarm[]): void
  /** Ensures that only one window at a time changes the list. */
  inTurn(work: () => Promise<void>): Promise<void>
  /** If this window is hidden or can't play sounds, waits so that another window can ring. */
  letOthersRing?(): Promise<void>
  ring(): void
  show(alarm: Alarm): void
}

/** Alarms that the app rings itself while it is running. */
export function openAlarms({ read, write, inTurn, letOthersRing, ring, show }: Ports) {
  let stopWaiting = () => {}

  async function ringDue(): Promise<void> {
    await letOthersRing?.()
    await inTurn(async () => {
      const now = clockNow()
      const due = read().filter(({ at }) => at <= now)
      if (due.length === 0) return
      write(read().filter(({ at }) => at > now))
      if (due.some(({ at }) => now - at < MAX_RING_DELAY_MS)) ring()
      for (const alarm of due) show(alarm)
    })
    reschedule()
  }

  function reschedule(): void {
    stopWaiting()
    const times = read().map(({ at }) => at)
    stopWaiting = times.length > 0 ? callAt(Math.min(...times), ringDue) : () => {}
  }

  async function change(next: (alarms: Alarm[]) => Alarm[]): Promise<void> {
    await inTurn(async () => write(next(read())))
    reschedule()
  }

  const checking = setInterval(() => {
    if (read().some(({ at }) => at <= clockNow())) void ringDue()
  }, CHECK_INTERVAL_MS)
  reschedule()

  return {
    planned: async () => read(),
    plan: (alarm: Alarm) =>
      change((alarms) => [...alarms.filter(({ id }) => id !== alarm.id), alarm]),
    cancel: (cancelled: string) => change((alarms) => alarms.filter(({ id }) => id !== cancelled)),
    removeAll: () => change(() => []),
    /** Call this when another window has changed the list. */
    reschedule,
    close() {
      clearInterval(checking)
      stopWaiting()
    },
  }
}
