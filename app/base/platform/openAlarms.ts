import type { Alarm } from './alarmPort'
import { clockNow, waitForChange } from './clock'

/** Waiting stands still while the device sleeps, and hears nothing of a clock that is set. */
const LOOK_EVERY_MS = 5000
/** Whoever opens the app later than this is told, but not rung for. */
const RINGS_LATE_MS = 10 * 60_000

type Ground = {
  /** The list, which other pages may read and change too. */
  read(): Alarm[]
  write(alarms: Alarm[]): void
  /** Lets one page at a time work on the list. */
  inTurn(work: () => Promise<void>): Promise<void>
  /** Leaves it to a page that can ring better. */
  letOthersRing?(): Promise<void>
  ring(): void
  show(alarm: Alarm): void
}

/** Alarms that the app rings itself, for as long as it runs. */
export function openAlarms({ read, write, inTurn, letOthersRing, ring, show }: Ground) {
  let stopWaiting = () => {}

  async function ringDue(): Promise<void> {
    await letOthersRing?.()
    await inTurn(async () => {
      const now = clockNow()
      const due = read().filter(({ at }) => at <= now)
      if (due.length === 0) return
      write(read().filter(({ at }) => at > now))
      if (due.some(({ at }) => now - at < RINGS_LATE_MS)) ring()
      for (const alarm of due) show(alarm)
    })
    wait()
  }

  function wait(): void {
    stopWaiting()
    const times = read().map(({ at }) => at)
    stopWaiting = times.length > 0 ? waitForChange(Math.min(...times), ringDue) : () => {}
  }

  async function change(next: (alarms: Alarm[]) => Alarm[]): Promise<void> {
    await inTurn(async () => write(next(read())))
    wait()
  }

  const looking = setInterval(() => {
    if (read().some(({ at }) => at <= clockNow())) void ringDue()
  }, LOOK_EVERY_MS)
  wait()

  return {
    planned: async () => read(),
    plan: (alarm: Alarm) =>
      change((alarms) => [...alarms.filter(({ id }) => id !== alarm.id), alarm]),
    cancel: (cancelled: string) => change((alarms) => alarms.filter(({ id }) => id !== cancelled)),
    removeAll: () => change(() => []),
    /** For when another page has changed the list. */
    waitAnew: wait,
    close() {
      clearInterval(looking)
      stopWaiting()
    },
  }
}
