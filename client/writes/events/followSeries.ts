import { eventFieldsOf } from '@fendles/core/events/eventFields'
import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import type { WriteContext } from '../runWrite'
import { liveEvent } from './liveEvent'
import { storedOccurrencesOf } from './storedOccurrences'

/**
 * Updates `repeat_until` and the stored occurrences of a repeating event after the event changed.
 * Sends nothing, because the server does the same when it receives the event's change.
 */
export async function followSeries(
  ctx: WriteContext,
  before: StoredRow<typeof things>,
): Promise<void> {
  const { occurrencesAfterSeriesChange, repeatEndOf } = await loadRepeatEngine()
  const after = eventFieldsOf(await liveEvent(ctx.tx, before.id))
  const end = repeatEndOf(after)
  if (end !== after.repeatUntil) await ctx.update(things, after.id, { repeat_until: end })

  const occurrences = (await storedOccurrencesOf(ctx.tx, after.id)).map(eventFieldsOf)
  const change = { before: eventFieldsOf(before), after }
  for (const { id, columns } of occurrencesAfterSeriesChange(change, occurrences)) {
    await ctx.update(things, id, { ...columns, updated_at: ctx.now })
  }
}
