import { fieldsSpan } from '@fendles/core/events/phone-calendar/calendarFields'
import { addPhoneEvents, mergePhoneEvents, type PhoneMerge } from '../writes/events/phoneEvents'
import type { WriteContext } from '../writes/runWrite'
import type { FoundPlan } from './linkPlans'
import { forEachBatch, type PhoneReading } from './phoneReading'
import { THIS_RUN, writeReadingFactsIn } from './readingFacts'
import { periodsOfSpan } from './windowsToRead'
import { writeInBatches } from './writeInBatches'

const MIN_PROGRESS_INTERVAL_MS = 400
const MIN_EVENTS_FOR_PROGRESS = 100

type Changes = {
  merges: readonly PhoneMerge[]
  fresh: readonly FoundPlan[]
  /** The half-years that are being read for the first time. */
  unwritten: readonly string[]
}

/**
 * Writes changed and new events of the phone to the library. Marks each half-year as read as soon as all its events are
 * saved, so that its days can show them.
 */
export async function savePhoneEvents(
  reading: PhoneReading,
  { merges, fresh, unwritten }: Changes,
): Promise<void> {
  const { library, calendars, connectionId, facts, zone, pause, check } = reading
  const total = merges.length + fresh.length
  let done = 0
  let recordedAt = Number.NEGATIVE_INFINITY
  let recordedSize = unwritten.length
  /** How many new events of each half-year still have to be saved. */
  const unsaved = new Map<string, number>()
  const periodsOf = new Map<FoundPlan, string[]>()
  await forEachBatch(reading, fresh, (part) => {
    for (const found of part) {
      const periods = periodsOfEvent(found, zone).filter((key) => unwritten.includes(key))
      periodsOf.set(found, periods)
      for (const key of periods) unsaved.set(key, (unsaved.get(key) ?? 0) + 1)
    }
  })

  /** Runs in the transaction that saves the events, because a separate one would have to wait for the database. */
  async function recordProgress({ tx }: WriteContext, count: number, saved: readonly FoundPlan[]) {
    done += count
    for (const key of saved.flatMap((found) => periodsOf.get(found) ?? [])) {
      const n = (unsaved.get(key) ?? 1) - 1
      if (n > 0) unsaved.set(key, n)
      else unsaved.delete(key)
    }
    const isDue = performance.now() - recordedAt >= MIN_PROGRESS_INTERVAL_MS || done === total
    const isLong = total >= MIN_EVENTS_FOR_PROGRESS && isDue
    if (!isLong && unsaved.size === recordedSize) return
    if (isLong) recordedAt = performance.now()
    recordedSize = unsaved.size
    const written = unwritten.filter((key) => !unsaved.has(key))
    await writeReadingFactsIn(tx, {
      ...(isLong && { progress: { run: THIS_RUN, count: null, saving: { done, total } } }),
      unwritten: recordedSize > 0 ? [...unsaved.keys()] : null,
      periodsRead: [...(facts.periodsRead ?? []), ...written].sort(),
    })
  }

  await writeInBatches(merges, {
    write: (slice) =>
      library.write(async (ctx: WriteContext) => {
        await mergePhoneEvents(ctx, { merges: slice, zone })
        await recordProgress(ctx, slice.length, [])
      }),
    pause,
    check,
  })
  await writeInBatches(fresh, {
    write(slice) {
      const newEvents = slice.map(({ calendarId, externalId, seriesId, fields }) => {
        const readOnly = calendars[calendarId]?.readOnly ?? false
        return { copy: { calendarId, externalId, seriesId, readOnly }, fields }
      })
      return library.write(async (ctx: WriteContext) => {
        await addPhoneEvents(ctx, { connectionId, newEvents, zone })
        await recordProgress(ctx, slice.length, slice)
      })
    },
    pause,
    check,
  })
}

function periodsOfEvent({ fields }: FoundPlan, zone: string): string[] {
  const span = fieldsSpan(fields, zone)
  return span ? periodsOfSpan(span, zone) : []
}
