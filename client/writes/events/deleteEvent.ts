import type { ThingId } from '@fendles/core/ids/recordId'
import { UNDO_WINDOW_MS } from '@fendles/core/limits/limits'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { Sql } from '@fendles/core/schema/sql'
import { readLibraryFactsWithPrefix, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader } from '../../database/port'
import { libraryFactsWithPrefixRead } from '../../reads/libraryFactReads'
import type { Read } from '../../reads/makeRead'
import { storedObject } from '../../reads/storedJson'
import type { WriteContext } from '../runWrite'
import { deleteThings, queueThingRestore, restoreThingRows } from '../things/deletedThings'
import { type CalendarLink, calendarLinksOf, type DeleteChoice } from './calendarLinks'
import { liveEvent } from './liveEvent'
import { readPhoneCalendarLater } from './phoneCalendar'
import { hideStoredOccurrence, unhideOccurrence } from './updateEventOccurrence'

/**
 * Deletes an event. `choice` says what happens to its copy in the phone's calendar. Without it, the person's setting
 * decides. `settleDeleteChoices` lets the phone delete the copy after the undo period.
 *
 * A single occurrence of a repeating event is only hidden. If its row were deleted, the repeat rule would make the
 * occurrence appear again.
 */
export async function deleteEvent(
  ctx: WriteContext,
  { eventId, choice }: { eventId: ThingId; choice?: DeleteChoice },
): Promise<void> {
  const { occurrence_of: seriesId } = await liveEvent(ctx.tx, eventId)
  if (seriesId !== null) return hideStoredOccurrence(ctx, eventId)
  const links = await calendarLinksOf(ctx.tx, [eventId])
  await deleteThings(ctx, [eventId])
  for (const link of links) {
    await saveChoice(ctx, { linkId: link.id, eventId, choice: 'keep_there' })
    if (choiceFor(link, choice) === 'keep_there') continue
    const pending = JSON.stringify({ eventId, at: ctx.now })
    await writeLibraryFact(ctx.tx, PENDING_PREFIX + link.id, pending)
  }
}

/** Also cancels the deletion of the event's copies on the phone. */
export async function restoreEvent(ctx: WriteContext, eventId: ThingId): Promise<void> {
  if (await isHiddenOccurrence(ctx.tx, eventId)) return unhideOccurrence(ctx, eventId)
  for (const { id: linkId, choice } of await calendarLinksOf(ctx.tx, [eventId])) {
    if (choice !== null) await saveChoice(ctx, { linkId, eventId, choice: null })
    await writeLibraryFact(ctx.tx, PENDING_PREFIX + linkId, null)
  }
  await restoreThingRows(ctx, eventId)
  await queueThingRestore(ctx, eventId)
}

/**
 * Lets the phone delete its copies of deleted events, once the last deletion can no longer be
 * undone. Until then, returns how long to wait (`waitMs`). Earlier deletions wait for the last one
 * too, because one undo restores all events that were deleted in a row.
 */
export async function settleDeleteChoices(
  ctx: WriteContext,
): Promise<{ settled: number; waitMs: number | null }> {
  const pending = await readLibraryFactsWithPrefix(ctx.tx, PENDING_PREFIX)
  const deletedAt = [...pending.values()].map((value) => String(storedObject(value).at))
  const ages = deletedAt.map((time) => Date.parse(ctx.now) - Date.parse(time))
  const youngest = Math.min(...ages)
  // A negative age means that the clock was set back, so the real age is unknown.
  const canBeUndone = youngest >= 0 && youngest < UNDO_WINDOW_MS
  if (canBeUndone) return { settled: 0, waitMs: UNDO_WINDOW_MS - youngest }
  let settled = 0
  for (const name of pending.keys()) {
    await writeLibraryFact(ctx.tx, name, null)
    if (await deleteCopyIfStillWanted(ctx, name.slice(PENDING_PREFIX.length))) settled++
  }
  return { settled, waitMs: null }
}

export function pendingCopyDeletesRead(): Read<{ name: string }> {
  return libraryFactsWithPrefixRead(PENDING_PREFIX)
}

async function isHiddenOccurrence(tx: LibraryReader, eventId: ThingId): Promise<boolean> {
  const row = await tx.get(
    Sql`SELECT 1 FROM entities WHERE id = ? AND occurrence_of IS NOT NULL AND hidden_in_fendles
      AND deleted_at IS NULL`,
    [eventId],
  )
  return row !== null
}

/** Prefix of library facts, followed by the id of a calendar link whose copy on the phone will be deleted. */
const PENDING_PREFIX = 'delete-there-pending:'

function choiceFor(link: CalendarLink, choice: DeleteChoice | undefined): DeleteChoice {
  if (link.isDetached || link.isReadOnly) return 'keep_there'
  return choice ?? (link.deleteThere === 'always' ? 'delete_there' : 'keep_there')
}

/** Returns false if the event was restored or its copy handled in the meantime. */
async function deleteCopyIfStillWanted(ctx: WriteContext, linkId: string): Promise<boolean> {
  const link = await ctx.tx.get<{ eventId: ThingId }>(
    Sql`SELECT local_id AS eventId FROM synced_records link
    WHERE id = ? AND deleted_at IS NULL AND fendles_delete = 'keep_there'
      AND NOT EXISTS (SELECT 1 FROM entities e WHERE e.id = link.local_id AND e.deleted_at IS NULL)`,
    [linkId],
  )
  if (!link) return false
  await saveChoice(ctx, { linkId, eventId: link.eventId, choice: 'delete_there' })
  await readPhoneCalendarLater(ctx)
  return true
}

async function saveChoice(
  ctx: WriteContext,
  change: { linkId: string; eventId: ThingId; choice: DeleteChoice | null },
): Promise<void> {
  const { linkId, eventId: localId, choice: fendlesDelete } = change
  await ctx.update(synced_records, linkId, { fendles_delete: fendlesDelete, updated_at: ctx.now })
  const payload = { localId, fendlesDelete }
  await ctx.queue({ entity: 'synced_record', entityId: linkId, op: 'upsert', payload })
}
