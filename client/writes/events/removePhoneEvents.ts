import type { ThingId } from '@fendles/core/ids/recordId'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { Sql } from '@fendles/core/schema/sql'
import { readLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { storedObject } from '../../reads/storedJson'
import type { WriteContext } from '../runWrite'
import { deleteThings } from '../things/deletedThings'
import { type PhoneRemoval, phoneCalendar } from './phoneCalendar'
import { REMOVAL_FACT } from './phoneCalendarFacts'

/**
 * A condition on `synced_records`, which link events to their copies in the phone's calendar. Matches events that came
 * from the phone, unless the person has already deleted them.
 */
const REMOVABLE_SQL = Sql`connection_id = ? AND origin = 'provider' AND created_at <= ?
  AND deleted_at IS NULL AND fendles_delete IS NULL`

type RemovableLink = {
  id: string
  eventId: ThingId
  syncedFields: Record<string, unknown>
}

export async function removableLinks(
  tx: LibraryReader,
  { connectionId, at }: PhoneRemoval,
): Promise<RemovableLink[]> {
  const links = await tx.getAll<{ id: string; eventId: ThingId; fields: string | null }>(
    Sql`SELECT id, local_id AS eventId, synced_fields AS fields FROM synced_records
    WHERE ${REMOVABLE_SQL}`,
    [connectionId, at],
  )
  return links.map(({ fields, ...link }) => ({ ...link, syncedFields: storedObject(fields) }))
}

/** Does nothing if the calendar has been connected again. */
export async function removePhoneEvents(
  ctx: WriteContext,
  { linkIds, removal }: { linkIds: readonly string[]; removal: PhoneRemoval },
): Promise<void> {
  if (!(await isStillWanted(ctx.tx, removal))) return
  const links = await ctx.tx.getAll<{ id: string; eventId: ThingId; isLive: number }>(
    Sql`SELECT id, local_id AS eventId, EXISTS (SELECT 1 FROM entities event
      WHERE event.id = local_id AND event.deleted_at IS NULL) AS isLive
    FROM synced_records WHERE ${REMOVABLE_SQL} AND id IN ${JSON_LIST_SQL}`,
    [removal.connectionId, removal.at, JSON.stringify(linkIds)],
  )
  await removeWithLinks(
    ctx,
    links.map((link) => ({ ...link, isLive: link.isLive === 1 })),
  )
}

/**
 * Doesn't use a bulk write, even for thousands of events. Downloads only wait for the main queue, so events that have
 * just reached the server would be downloaded again and reappear until their deletion is sent.
 */
export async function removeWithLinks(
  ctx: WriteContext,
  links: readonly { id: string; eventId: ThingId; isLive: boolean }[],
): Promise<void> {
  const liveEvents = links.filter(({ isLive }) => isLive)
  await deleteThings(
    ctx,
    liveEvents.map(({ eventId }) => eventId),
  )
  const changes = { deleted_at: ctx.now, updated_at: ctx.now }
  await ctx.updateMany(
    synced_records,
    links.map(({ id }) => ({ id, changes })),
  )
  await ctx.queueMany(
    links.map(({ id, eventId: localId }) => ({
      entity: 'synced_record',
      entityId: id,
      op: 'delete',
      payload: { localId },
    })),
  )
}

async function isStillWanted(tx: LibraryReader, removal: PhoneRemoval): Promise<boolean> {
  const calendar = await phoneCalendar(tx)
  const pending = storedObject(await readLibraryFact(tx, REMOVAL_FACT))
  const isPending = pending.connectionId === removal.connectionId && pending.at === removal.at
  return isPending && calendar?.id === removal.connectionId && calendar.status === 'disconnected'
}
