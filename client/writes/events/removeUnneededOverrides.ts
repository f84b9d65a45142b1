import { eventFieldsOf } from '@fendles/core/events/eventFields'
import { isSameTime } from '@fendles/core/events/eventTimes'
import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import type { WriteContext } from '../runWrite'
import { liveEvent } from './liveEvent'
import { liveSeries, plannedOccurrence } from './storedOccurrences'

/** Removes overrides that equal the series, so that the occurrence follows the series again. */
export async function removeUnneededOverrides(ctx: WriteContext, rowId: ThingId): Promise<void> {
  const occurrence = eventFieldsOf(await liveEvent(ctx.tx, rowId))
  const { occurrenceOf: seriesId, occurrenceStart } = occurrence
  if (seriesId === null || occurrenceStart === null || occurrence.overridden.length === 0) return
  const series = await liveSeries(ctx.tx, seriesId)
  const planned = await plannedOccurrence({ seriesId, occurrenceStart }, series)
  const isOnTime = planned !== null && isSameTime(planned.times, occurrence)
  const released = new Set([
    ...(occurrence.name === series.name ? ['name'] : []),
    ...(occurrence.venueEntityId === series.venue_entity_id ? ['venueEntityId'] : []),
    ...(isOnTime ? ['startsAt', 'endsAt', 'allDay', 'timezone'] : []),
  ])
  const overridden = occurrence.overridden.filter((field) => !released.has(field))
  if (overridden.length === occurrence.overridden.length) return
  await ctx.update(things, rowId, { overridden, updated_at: ctx.now })
  const payload = { overridden, replacesOverridden: occurrence.overridden }
  await ctx.queue({ entity: 'entity', entityId: rowId, op: 'upsert', payload })
}
