import { eventFieldsOf } from '@fendles/core/events/eventFields'
import { isSameTime } from '@fendles/core/events/eventTimes'
import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import type { WriteContext } from '../runWrite'
import { liveEvent } from './liveEvent'
import { liveSeries, plannedDate } from './seriesDates'

/** Removes overrides that are equal to the series, so that the date follows the series again. */
export async function removeUnneededOverrides(ctx: WriteContext, dateId: ThingId): Promise<void> {
  const date = eventFieldsOf(await liveEvent(ctx.tx, dateId))
  const { occurrenceOf: seriesId, occurrenceStart } = date
  if (seriesId === null || occurrenceStart === null || date.overridden.length === 0) return
  const series = await liveSeries(ctx.tx, seriesId)
  const planned = await plannedDate({ seriesId, occurrenceStart }, series)
  const isOnTime = planned !== null && isSameTime(planned.times, date)
  const released = new Set([
    ...(date.name === series.name ? ['name'] : []),
    ...(date.venueEntityId === series.venue_entity_id ? ['venueEntityId'] : []),
    ...(isOnTime ? ['startsAt', 'endsAt', 'allDay', 'timezone'] : []),
  ])
  const overridden = date.overridden.filter((field) => !released.has(field))
  if (overridden.length === date.overridden.length) return
  await ctx.update(things, dateId, { overridden, updated_at: ctx.now })
  const payload = { overridden, replacesOverridden: date.overridden }
  await ctx.queue({ entity: 'entity', entityId: dateId, op: 'upsert', payload })
}
