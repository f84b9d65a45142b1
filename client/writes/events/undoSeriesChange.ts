import { type EventFields, eventFieldsOf } from '@fendles/core/events/eventFields'
import { timesOf } from '@fendles/core/events/eventTimes'
import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { isSameValue } from '@fendles/core/values/isSameValue'
import type { WriteContext } from '../runWrite'
import { fileThing } from '../things/thingFilings'
import type { EventFacts } from './eventFacts'
import { liveSeries, storedOccurrencesOf } from './storedOccurrences'
import { factsToUndo, updateEvent } from './updateEvent'

export type SeriesUndo = {
  seriesId: ThingId
  before: Partial<EventFacts>
  after: Partial<EventFacts>
  /** The stored occurrences that the change altered, as they were before. */
  occurrences: readonly StoredRow<typeof things>[]
  /** The occurrence that the person edited, and the fendle that the change took it off. */
  filing: { thingId: ThingId; fendleId: FendleId } | null
}

export async function undoSeriesChange(
  ctx: WriteContext,
  { seriesId, occurrences, filing, ...change }: SeriesUndo,
): Promise<void> {
  await liveSeries(ctx.tx, seriesId)
  const changes = await factsToUndo(ctx.tx, seriesId, change)
  await updateEvent(ctx, { eventId: seriesId, changes })
  const series = eventFieldsOf(await liveSeries(ctx.tx, seriesId))
  for (const row of await storedOccurrencesOf(ctx.tx, seriesId)) {
    const old = occurrences.find(({ id }) => id === row.id)
    if (old)
      await restoreOccurrence(ctx, series, { current: eventFieldsOf(row), old: eventFieldsOf(old) })
  }
  if (filing) await fileThing(ctx, { ...filing, onlyHere: true })
}

/**
 * Restores the values in which an occurrence differed from its series. All other values come from
 * the series as it is now.
 */
async function restoreOccurrence(
  ctx: WriteContext,
  series: EventFields,
  { current, old }: Record<'current' | 'old', EventFields>,
): Promise<void> {
  const { overridden } = old
  const lost = lostFields(current, old)
  if (Object.keys(lost).length === 0 && isSameValue(current.overridden, overridden)) return
  const { catchUpWithSeries } = await loadRepeatEngine()
  const columns = catchUpWithSeries({ ...current, ...lost, overridden }, { series })
  await ctx.update(things, current.id, { ...columns, overridden, updated_at: ctx.now })
  const payload = { ...lost, overridden, replacesOverridden: current.overridden }
  await ctx.queue({ entity: 'entity', entityId: current.id, op: 'upsert', payload })
}

/**
 * The occurrence's own values that the change to the series removed or replaced. Start, end and
 * time zone are always restored together.
 */
function lostFields(current: EventFields, old: EventFields) {
  const { name, venueEntityId } = old
  const isLost = (field: string, partOf: (event: EventFields) => unknown) =>
    old.overridden.includes(field) &&
    !(current.overridden.includes(field) && isSameValue(partOf(current), partOf(old)))
  return {
    ...(isLost('name', (event) => event.name) && { name }),
    ...(isLost('startsAt', timesOf) && timesOf(old)),
    ...(isLost('venueEntityId', (event) => event.venueEntityId) && { venueEntityId }),
  }
}
