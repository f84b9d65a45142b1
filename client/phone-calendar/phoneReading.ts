import { batchesOf } from '@fendles/core/values/batchesOf'
import type { ConnectionSettings } from '@fendles/core/wire/calendarConnection'
import type { WritableLibrary } from '../writes/writableLibrary'
import type { PhoneCalendar } from './phoneCalendarPort'
import type { ReadingFacts, ReadingFailure } from './readingFacts'

/** What the steps of a reading of the phone's calendar share. */
export type PhoneReading = {
  library: WritableLibrary
  phone: PhoneCalendar
  connectionId: string
  calendars: ConnectionSettings['calendars']
  /** The facts as they were when the reading began. */
  facts: ReadingFacts
  /** The phone's time zone, used for everything in its calendar. */
  zone: string
  now: () => number
  /** Lets the screen draw and other writes go first. */
  pause: () => Promise<void>
  /** Throws if the reading has been cancelled. */
  check: () => Promise<void>
  /** Reports a problem that doesn't end the reading. The person sees only the first one. */
  fail: (reason: ReadingFailure['reason'], detail?: string) => void
}

/** How long to work before letting the screen draw. */
const MAX_BATCH_MS = 8
const ITEMS_PER_BATCH = 50

export async function forEachBatch<Item>(
  { pause }: Pick<PhoneReading, 'pause'>,
  items: readonly Item[],
  work: (part: readonly Item[]) => void,
): Promise<void> {
  let startedAt = performance.now()
  for (const batch of batchesOf(items, ITEMS_PER_BATCH)) {
    work(batch)
    if (performance.now() - startedAt < MAX_BATCH_MS) continue
    await pause()
    startedAt = performance.now()
  }
}
