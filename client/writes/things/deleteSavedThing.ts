import type { ThingId } from '@fendles/core/ids/recordId'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { readLibraryFacts, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader, LibraryTransaction } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { DeleteChoice } from '../events/calendarLinks'
import { deleteEvent, restoreEvent } from '../events/deleteEvent'
import {
  type CancelledTimer,
  cancelRecipeTimers,
  resumeRecipeTimers,
} from '../recipes/cancelRecipeTimers'
import type { WriteContext } from '../runWrite'
import type { SettleStep } from '../settleStep'
import { withdrawOps } from '../withdrawOps'
import { deleteThings, queueThingRestore, restoreThingRows } from './deletedThings'
import { liveThing } from './liveThing'

export type DeletedThing = { thingId: ThingId } & ({ isEvent: true } | Traces)

type Traces = {
  isEvent?: undefined
  opIds: readonly string[]
  timers: readonly CancelledTimer[]
}

/**
 * `choice` says what happens to an event's copy in the phone's calendar. Deleting a place doesn't
 * change the events there, so they show the place again if it is restored.
 */
export async function deleteSavedThing(
  ctx: WriteContext,
  thingId: ThingId,
  choice?: DeleteChoice,
): Promise<DeletedThing> {
  const { kind } = await liveThing(ctx.tx, thingId)
  if (kind === 'event') {
    // Also handles single occurrences of a series, and copies in the phone's calendar.
    await deleteEvent(ctx, { eventId: thingId, choice })
    return { thingId, isEvent: true }
  }
  const timers = await cancelRecipeTimers(ctx, thingId)
  const deletions = await deleteThings(ctx, [thingId])
  const opIds = [...timers, ...deletions].map(({ opId }) => opId)
  for (const each of opIds) await writeLibraryFact(ctx.tx, markOf(each), '1')
  return { thingId, opIds, timers }
}

/**
 * Undoes a deletion. If it hasn't been sent yet, it is only removed from the queue. Otherwise the server is asked to
 * restore the thing too.
 */
export async function restoreSavedThing(ctx: WriteContext, deleted: DeletedThing): Promise<void> {
  const { thingId } = deleted
  if (deleted.isEvent) return restoreEvent(ctx, thingId)
  const { opIds } = deleted
  if (await isUnsent(ctx.tx, opIds)) {
    await ctx.bulk(async () => {
      await restoreThingRows(ctx, thingId)
      for (const { before } of deleted.timers) await ctx.upsert(recipe_records, before)
    })
    await withdrawOps(ctx.tx, opIds)
    await removeUnsentMarks(ctx.tx, opIds)
    return
  }
  await restoreThingRows(ctx, thingId)
  await queueThingRestore(ctx, thingId)
  await resumeRecipeTimers(ctx, deleted.timers)
}

/** Removes a deletion's unsent marks when it is sent. After that, only the server can undo it. */
export const settleThingDelete: SettleStep = {
  beforeSend: (tx, ops) =>
    removeUnsentMarks(
      tx,
      ops.map(({ opId }) => opId),
    ),
}

async function isUnsent(tx: LibraryReader, opIds: readonly string[]): Promise<boolean> {
  const marks = await readLibraryFacts(tx, opIds.map(markOf))
  return marks.size === opIds.length
}

async function removeUnsentMarks(tx: LibraryTransaction, opIds: readonly string[]): Promise<void> {
  await tx.execute(Sql`DELETE FROM client_state WHERE name IN ${JSON_LIST_SQL}`, [
    JSON.stringify(opIds.map(markOf)),
  ])
}

export const UNSENT_DELETE_PREFIX = 'unsent-thing-delete:'

const markOf = (opId: string) => UNSENT_DELETE_PREFIX + opId
