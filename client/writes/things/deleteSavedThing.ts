import type { ThingId } from '@fendles/core/ids/recordId'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { readDeviceStates, writeClientState } from '../../database/clientState'
import type { LibraryReader, LibraryTransaction } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { deleteEvent, restoreEvent } from '../events/deleteEvent'
import { type CancelledTimer, cancelRecipeTimers } from '../recipes/cancelRecipeTimers'
import type { WriteContext } from '../runWrite'
import type { SettleStep } from '../settleStep'
import { withdrawOps } from '../withdrawOps'
import { bringThingBack, deleteThing, queueThingRestore } from './deletedThings'
import { liveThing } from './liveThing'

/** What `restoreSavedThing` needs to bring a thing back. */
export type DeletedThing = { thingId: ThingId } & ({ isEvent: true } | Traces)

/** What the delete of a thing took along. */
type Traces = {
  isEvent?: undefined
  /** By which the server hears of the delete. */
  opIds: readonly string[]
  /** The events that took place there. */
  eventIds: readonly ThingId[]
  /** The timers of a recipe that were still to ring. */
  timers: readonly CancelledTimer[]
}

/**
 * Deletes a saved thing of any kind with its links and filings. Events that took place there lose
 * their place, and no timer of a recipe rings any more. One that is gone already is refused.
 */
export async function deleteSavedThing(ctx: WriteContext, thingId: ThingId): Promise<DeletedThing> {
  const { tx, now } = ctx
  const { kind } = await liveThing(tx, thingId)
  if (kind === 'event') {
    // It may be one date of many, or have a copy in a calendar.
    await deleteEvent(ctx, { eventId: thingId })
    return { thingId, isEvent: true }
  }
  const eventIds = await eventsAt(tx, thingId)
  const timers = await cancelRecipeTimers(ctx, thingId)
  const ops: OutboxOp[] = []
  for (const eventId of eventIds) {
    await ctx.update(things, eventId, { venue_entity_id: null, updated_at: now })
    ops.push(await queueVenue(ctx, eventId, null))
  }
  ops.push(await deleteThing(ctx, thingId))
  const opIds = [...timers, ...ops].map(({ opId }) => opId)
  for (const opId of opIds) await writeClientState(tx, markOf(opId), '1')
  return { thingId, opIds, eventIds, timers }
}

/**
 * Undoes a delete: without the server, if that can't have heard of it. An event that got another
 * place meanwhile keeps it. Gives how it went, for the log.
 */
export async function restoreSavedThing(
  ctx: WriteContext,
  deleted: DeletedThing,
): Promise<'withdrawn' | 'sent'> {
  const { thingId } = deleted
  if (deleted.isEvent) {
    await restoreEvent(ctx, thingId)
    return 'sent'
  }
  const { opIds } = deleted
  if (await isUnsent(ctx.tx, opIds)) {
    await ctx.bulk(async () => {
      await putBack(ctx, deleted)
      for (const { before } of deleted.timers) await ctx.upsert(recipe_records, before)
    })
    await withdrawOps(ctx.tx, opIds)
    await forgetUnsent(ctx.tx, opIds)
    return 'withdrawn'
  }
  const eventIds = await putBack(ctx, deleted)
  await queueThingRestore(ctx, thingId)
  for (const eventId of eventIds) await queueVenue(ctx, eventId, thingId)
  return 'sent'
}

/** Once an operation of a delete has left, only the server can undo it. */
export const settleThingDelete: SettleStep = {
  leaving: (tx, ops) =>
    forgetUnsent(
      tx,
      ops.map(({ opId }) => opId),
    ),
}

/** Gives the events that have their place again. */
async function putBack(
  ctx: WriteContext,
  { thingId, eventIds }: { thingId: ThingId } & Pick<Traces, 'eventIds'>,
): Promise<ThingId[]> {
  await bringThingBack(ctx, thingId)
  const events = await ctx.tx.getAll<{ id: ThingId }>(
    Sql`SELECT id FROM entities
    WHERE venue_entity_id IS NULL AND deleted_at IS NULL AND id IN ${JSON_LIST_SQL} ORDER BY id`,
    [JSON.stringify(eventIds)],
  )
  for (const { id } of events) {
    await ctx.update(things, id, { venue_entity_id: thingId, updated_at: ctx.now })
  }
  return events.map(({ id }) => id)
}

async function eventsAt(tx: LibraryReader, placeId: string): Promise<ThingId[]> {
  const events = await tx.getAll<{ id: ThingId }>(
    Sql`SELECT id FROM entities WHERE kind = 'event' AND venue_entity_id = ? AND deleted_at IS NULL
    ORDER BY id`,
    [placeId],
  )
  return events.map(({ id }) => id)
}

function queueVenue(ctx: WriteContext, eventId: ThingId, venueEntityId: ThingId | null) {
  return ctx.queue({
    entity: 'entity',
    entityId: eventId,
    op: 'upsert',
    payload: { venueEntityId },
  })
}

async function isUnsent(tx: LibraryReader, opIds: readonly string[]): Promise<boolean> {
  const marks = await readDeviceStates(tx, opIds.map(markOf))
  return marks.size === opIds.length
}

async function forgetUnsent(tx: LibraryTransaction, opIds: readonly string[]): Promise<void> {
  await tx.execute(Sql`DELETE FROM client_state WHERE name IN ${JSON_LIST_SQL}`, [
    JSON.stringify(opIds.map(markOf)),
  ])
}

/** With an operation's id: a delete that the server can't have heard of. */
export const UNSENT_DELETE_PREFIX = 'unsent-thing-delete:'

const markOf = (opId: string) => UNSENT_DELETE_PREFIX + opId
