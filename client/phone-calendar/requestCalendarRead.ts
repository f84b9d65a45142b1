import { createListeners } from '@fendles/core/values/createListeners'

/**
 * What triggered a reading of the phone's calendar. "front": a screen with events came into view. "chunk": the days on
 * screen haven't been read yet. "switch": a calendar was shown or hidden.
 */
export type CalendarReadReason =
  'front' | 'timer' | 'chunk' | 'edit' | 'background' | 'connect' | 'switch' | 'retry'

type CalendarReader = (reason: CalendarReadReason) => Promise<void>

let reader: CalendarReader | null = null
/** When the app starts with the calendar on screen, it requests a reading before the reader is connected. */
const earlyRequests = new Set<CalendarReadReason>()
const connectListeners = createListeners()

/** Call this with null before the library closes. */
export function connectCalendarReader(next: CalendarReader | null): void {
  reader = next
  if (!next) return
  for (const reason of earlyRequests) void next(reason)
  earlyRequests.clear()
  connectListeners.tell()
}

/** Resolves to true once a reader is connected, or to false if that takes longer than `limitMs`. */
export function waitForCalendarReader(limitMs: number): Promise<boolean> {
  if (reader) return Promise.resolve(true)
  return new Promise((resolve) => {
    const finish = (isConnected: boolean) => {
      clearTimeout(timer)
      stopListening()
      resolve(isConnected)
    }
    const timer = setTimeout(() => finish(false), limitMs)
    const stopListening = connectListeners.subscribe(() => finish(true))
  })
}

export async function requestCalendarRead(reason: CalendarReadReason): Promise<void> {
  if (reader) await reader(reason)
  else earlyRequests.add(reason)
}
