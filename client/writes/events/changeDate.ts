import { eventFieldsOf } from '@fendles/core/events/eventFields'
import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import type { WriteContext } from '../runWrite'
import { refuseLocked } from './calendarLinks'
import type { EventFacts } from './eventFacts'
import { liveEvent } from './liveEvent'
import { removeUnneededOverrides } from './removeUnneededOverrides'
import { ensureDate, type SeriesDate } from './seriesDates'
import { type EventChange, factsToUndo, updateEvent } from './updateEvent'

/** Changes a single date of a repeating event. */
export async function updateDate(
  ctx: WriteContext,
  { date, changes }: { date: SeriesDate; changes: Partial<EventFacts> },
): Promise<EventChange & { eventId: ThingId }> {
  const { convertToEventZone } = await loadRepeatEngine()
  const eventId = await ensureDate(ctx, date)
  const event = eventFieldsOf(await liveEvent(ctx.tx, eventId))
  const times = changes.times && convertToEventZone(event, changes.times)
  const change = await updateEvent(ctx, { eventId, changes: { ...changes, times } })
  await removeUnneededOverrides(ctx, eventId)
  return { eventId, ...change }
}

/**
 * Takes the id of the date's own row, not its original start, because the series may have moved to other times since.
 */
export async function undoDateChange(
  ctx: WriteContext,
  { dateId, ...change }: { dateId: ThingId } & Pick<EventChange, 'before' | 'after'>,
): Promise<void> {
  const changes = await factsToUndo(ctx.tx, dateId, change)
  await updateEvent(ctx, { eventId: dateId, changes })
  await removeUnneededOverrides(ctx, dateId)
}

/** Returns an id for `unhideDate`. */
export async function hideDate(ctx: WriteContext, date: SeriesDate): Promise<ThingId> {
  const eventId = await ensureDate(ctx, date)
  await hideStoredDate(ctx, eventId)
  return eventId
}

export async function hideStoredDate(ctx: WriteContext, eventId: ThingId): Promise<void> {
  await refuseLocked(ctx.tx, eventId)
  await setHidden(ctx, eventId, true)
}

export async function unhideDate(ctx: WriteContext, eventId: ThingId): Promise<void> {
  await liveEvent(ctx.tx, eventId)
  await setHidden(ctx, eventId, false)
}

async function setHidden(ctx: WriteContext, entityId: ThingId, hiddenInFendles: boolean) {
  const row = { hidden_in_fendles: hiddenInFendles, updated_at: ctx.now }
  await ctx.update(things, entityId, row)
  await ctx.queue({ entity: 'entity', entityId, op: 'upsert', payload: { hiddenInFendles } })
}
