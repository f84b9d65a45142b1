import { createListeners } from '@fendles/core/values/createListeners'

/** Why the phone's calendar is to be read into the library. */
export type CalendarReadReason =
  'front' | 'timer' | 'chunk' | 'edit' | 'background' | 'connect' | 'switch' | 'retry'

type CalendarReader = (reason: CalendarReadReason) => Promise<void>

let reader: CalendarReader | null = null
const arrivals = createListeners()

/** For the phone that reads its calendar, while its library is open; null before that closes. */
export function connectCalendarReader(next: CalendarReader | null): void {
  reader = next
  if (next) arrivals.tell()
}

/** Whether a library with a calendar to read is open, or opens in time. */
export function waitForCalendarReader(limitMs: number): Promise<boolean> {
  if (reader) return Promise.resolve(true)
  return new Promise((resolve) => {
    const finish = (hasCome: boolean) => {
      clearTimeout(timer)
      stopListening()
      resolve(hasCome)
    }
    const timer = setTimeout(() => finish(false), limitMs)
    const stopListening = arrivals.subscribe(() => finish(true))
  })
}

/** Asks for a reading. On all other devices there is nothing to read. */
export async function requestCalendarRead(reason: CalendarReadReason): Promise<void> {
  await reader?.(reason)
}
