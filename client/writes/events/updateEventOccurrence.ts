import { eventFieldsOf } from '@fendles/core/events/eventFields'
import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import type { WriteContext } from '../runWrite'
import { refuseLocked } from './calendarLinks'
import type { EventFacts } from './eventFacts'
import { liveEvent } from './liveEvent'
import { removeUnneededOverrides } from './removeUnneededOverrides'
import { ensureOccurrenceRow, type OccurrenceRef } from './storedOccurrences'
import { type EventChange, factsToUndo, updateEvent } from './updateEvent'

/** Changes a single occurrence of a repeating event. */
export async function updateEventOccurrence(
  ctx: WriteContext,
  { ref, changes }: { ref: OccurrenceRef; changes: Partial<EventFacts> },
): Promise<EventChange & { eventId: ThingId }> {
  const { convertToEventZone } = await loadRepeatEngine()
  const eventId = await ensureOccurrenceRow(ctx, ref)
  const event = eventFieldsOf(await liveEvent(ctx.tx, eventId))
  const times = changes.times && convertToEventZone(event, changes.times)
  const change = await updateEvent(ctx, { eventId, changes: { ...changes, times } })
  await removeUnneededOverrides(ctx, eventId)
  return { eventId, ...change }
}

/** Takes the occurrence's row id, because its `occurrenceStart` changes when the series moves. */
export async function undoOccurrenceChange(
  ctx: WriteContext,
  { eventId, ...change }: { eventId: ThingId } & Pick<EventChange, 'before' | 'after'>,
): Promise<void> {
  const changes = await factsToUndo(ctx.tx, eventId, change)
  await updateEvent(ctx, { eventId, changes })
  await removeUnneededOverrides(ctx, eventId)
}

/** Returns an id for `unhideOccurrence`. */
export async function hideOccurrence(ctx: WriteContext, ref: OccurrenceRef): Promise<ThingId> {
  const eventId = await ensureOccurrenceRow(ctx, ref)
  await hideStoredOccurrence(ctx, eventId)
  return eventId
}

export async function hideStoredOccurrence(ctx: WriteContext, eventId: ThingId): Promise<void> {
  await refuseLocked(ctx.tx, eventId)
  await setHidden(ctx, eventId, true)
}

export async function unhideOccurrence(ctx: WriteContext, eventId: ThingId): Promise<void> {
  await liveEvent(ctx.tx, eventId)
  await setHidden(ctx, eventId, false)
}

async function setHidden(ctx: WriteContext, entityId: ThingId, hiddenInFendles: boolean) {
  const row = { hidden_in_fendles: hiddenInFendles, updated_at: ctx.now }
  await ctx.update(things, entityId, row)
  await ctx.queue({ entity: 'entity', entityId, op: 'upsert', payload: { hiddenInFendles } })
}
