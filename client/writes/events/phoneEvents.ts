import { mergeFields } from '@fendles/core/events/phone-calendar/calendarFieldMerge'
import {
  normalizeFields,
  type SyncedFields,
} from '@fendles/core/events/phone-calendar/calendarFields'
import {
  attributesWith,
  syncedFieldsOf,
  timesOfFields,
} from '@fendles/core/events/phone-calendar/libraryFields'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { WritableValues } from '@fendles/core/schema/writableFields'
import { isSameValue } from '@fendles/core/values/isSameValue'
import type { NewOperation } from '@fendles/core/wire/operations'
import type { LibraryReader } from '../../database/port'
import { type LinkedEvent, linkedEventsById } from '../../reads/events/phoneLinks'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import type { WriteContext } from '../runWrite'
import { eventRow, newEventOp } from './addEventRow'
import { phoneCalendar } from './phoneCalendar'
import { removeWithLinks } from './removePhoneEvents'

// Writes the results of a calendar reading, in batches. A link connects an event of the library with its copy on the
// phone.

type Copy = {
  calendarId: string
  externalId: string
  seriesId: string | null
  readOnly: boolean
}

type NewPhoneEvent = { copy: Copy; fields: SyncedFields }

/** Skips events that the library has received since the calendar was read. */
export async function addPhoneEvents(
  ctx: WriteContext,
  {
    connectionId,
    newEvents,
    zone,
  }: { connectionId: string; newEvents: NewPhoneEvent[]; zone: string },
): Promise<void> {
  // Another device may just have disconnected the calendar and removed its events.
  if ((await phoneCalendar(ctx.tx))?.status === 'disconnected') return
  const externalIds = newEvents.map(({ copy }) => copy.externalId)
  const linkedIds = await readLinkedIds(ctx.tx, connectionId, externalIds)
  const fresh = newEvents.flatMap(({ copy, fields }) => {
    const times = timesOfFields(fields, { phoneZone: zone, timezone: null })
    if (times === null || linkedIds.has(copy.externalId)) return []
    const synced = normalizeFields(fields)
    const event = {
      id: ctx.newId(),
      name: synced.name ?? '',
      ...times,
      attributes: attributesWith({}, synced),
    }
    return [{ copy, event, synced, linkId: ctx.newId() }]
  })
  if (fresh.length === 0) return
  await ctx.bulk(async () => {
    await ctx.insertMany(
      things,
      fresh.map(({ event }) => eventRow(event, ctx.now)),
    )
    const eventOps = await ctx.queueMany(fresh.map(({ event }) => newEventOp(event)))
    const links = fresh.map(({ copy: { calendarId, ...copy }, event, synced, linkId }, index) => ({
      linkId,
      requiresEntityOpId: eventOps[index]?.opId,
      fields: {
        ...copy,
        connectionId,
        localTable: things.name,
        localId: event.id,
        externalParentId: calendarId,
        origin: 'provider',
        syncedFields: synced,
        lastPulledAt: ctx.now,
      } satisfies LinkChange,
    }))
    await ctx.insertMany(
      synced_records,
      links.map(({ linkId, fields: { connectionId, localTable, localId, ...fields } }) => ({
        ...columnsOf(synced_records, fields),
        id: linkId,
        connection_id: connectionId,
        local_table: localTable,
        local_id: localId,
        created_at: ctx.now,
        updated_at: ctx.now,
      })),
    )
    await ctx.queueMany(
      links.map(({ linkId, fields, requiresEntityOpId }) =>
        linkOp(linkId, { ...fields, requiresEntityOpId }),
      ),
    )
  })
}

export type PhoneMerge = {
  linkId: string
  phone: SyncedFields
  modifiedAt: string | null
  /** The values that library and phone last agreed on, if they aren't stored in the link yet. */
  base?: Partial<SyncedFields>
  copy: Copy
  /** The library's version of the event has just been written to the phone. */
  isSent?: boolean
}

/**
 * Merges changes from the phone's calendar into the library's events. The person may have changed
 * an event in the library while the calendar was being read, so this uses the event's current
 * version. The next reading of the calendar sends the person's change to the phone.
 */
export async function mergePhoneEvents(
  ctx: WriteContext,
  { merges, zone }: { merges: readonly PhoneMerge[]; zone: string },
): Promise<void> {
  const linked = await linkedEventsById(
    ctx.tx,
    merges.map(({ linkId }) => linkId),
  )
  const byLink = new Map(linked.map((one) => [one.link.id, one]))
  await writeInMatchingQueue(
    ctx,
    merges,
    ({ linkId }) => idsOf(byLink.get(linkId)),
    (part) => {
      const changes = part.flatMap((merge) => {
        const current = byLink.get(merge.linkId)
        if (!current || current.event.deletedAt !== null) return []
        return mergedChange(current, { ...merge, zone, now: ctx.now }) ?? []
      })
      return writeChanges(ctx, changes)
    },
  )
}

export type GuestList = {
  linkId: string
  /** When the phone's event was last changed, or "read" if that is unknown. */
  version: string
  guests: readonly object[]
}

export async function savePhoneGuests(ctx: WriteContext, lists: readonly GuestList[]) {
  const linked = await linkedEventsById(
    ctx.tx,
    lists.map(({ linkId }) => linkId),
  )
  const byLink = new Map(linked.map((one) => [one.link.id, one]))
  await writeInMatchingQueue(
    ctx,
    lists,
    ({ linkId }) => idsOf(byLink.get(linkId)),
    (part) => {
      const changes = part.flatMap(({ linkId, version, guests }) => {
        const current = byLink.get(linkId)
        if (!current || current.event.deletedAt !== null) return []
        const { attendees = [], ...others } = current.event.attributes
        const attributes = guests.length > 0 ? { ...others, attendees: guests } : others
        const isSame = isSameValue(attendees, guests)
        const ofEvent = isSame ? {} : { attributes }
        return [{ ...current, ofEvent, ofLink: { externalVersion: version } }]
      })
      return writeChanges(ctx, changes)
    },
  )
}

export async function removeVanishedEvents(
  ctx: WriteContext,
  linkIds: readonly string[],
): Promise<void> {
  const linked = await linkedEventsById(ctx.tx, linkIds)
  await removeWithLinks(
    ctx,
    linked.map(({ link, event }) => ({
      id: link.id,
      eventId: event.id,
      isLive: event.deletedAt === null,
    })),
  )
}

type LinkChange = Partial<WritableValues<typeof synced_records>>

type Change = LinkedEvent & {
  ofEvent: Partial<WritableValues<typeof things>>
  ofLink: LinkChange
}

/** Null if the event has no usable times. */
function mergedChange(
  { link, event }: LinkedEvent,
  {
    phone,
    modifiedAt,
    base = link.syncedFields,
    copy,
    isSent,
    zone,
    now,
  }: PhoneMerge & { zone: string; now: string },
): Change | null {
  const libraryFields = syncedFieldsOf(event)
  if (libraryFields === null) return null
  const { mergedFields, changesForLibrary } = mergeFields({
    base,
    libraryFields,
    phoneFields: phone,
    libraryUpdatedAt: event.updatedAt,
    phoneModifiedAt: modifiedAt,
    readOnly: copy.readOnly,
  })
  const ofEvent = eventChange(event, changesForLibrary, mergedFields, zone)
  if (ofEvent === null) return null
  const { calendarId, ...ofCopy } = copy
  const ofLink = {
    ...ofCopy,
    externalParentId: calendarId,
    fendlesDelete: null,
    // Keeps other values in this field, such as a pending change to the whole series.
    syncedFields: { ...link.syncedFields, ...normalizeFields(phone) },
    ...(isSent && { lastPushedAt: now }),
  }
  return { link, event, ofEvent, ofLink }
}

function eventChange(
  event: LinkedEvent['event'],
  changed: Partial<SyncedFields>,
  next: SyncedFields,
  zone: string,
) {
  const { name, location, link, ...changedTimes } = changed
  const isMoved = Object.keys(changedTimes).length > 0
  const times = isMoved
    ? timesOfFields(next, { phoneZone: zone, timezone: event.timezone })
    : undefined
  if (times === null) return null
  const attributes = attributesWith(event.attributes, changed)
  return {
    ...(name != null && { name }),
    ...times,
    ...(attributes !== event.attributes && { attributes }),
    // A new location from the phone replaces the saved place.
    ...(location !== undefined && event.venueEntityId !== null && { venueEntityId: null }),
  }
}

/** Writes only what has changed, because most readings find nothing new. */
async function writeChanges(ctx: WriteContext, changes: readonly Change[]): Promise<void> {
  const changed = changes.filter(({ ofEvent }) => Object.keys(ofEvent).length > 0)
  await ctx.updateMany(
    things,
    changed.map(({ event, ofEvent }) => ({
      id: event.id,
      changes: { ...columnsOf(things, ofEvent), updated_at: ctx.now },
    })),
  )
  const eventOps = await ctx.queueMany(changed.map(eventOp))
  const opIds = new Map(eventOps.map(({ entityId, opId }) => [entityId, opId]))

  const links = changes.flatMap(({ link, ofLink }) => {
    const fields = newFields(link, ofLink)
    return Object.keys(fields).length > 0 ? [{ link, fields }] : []
  })
  await ctx.updateMany(
    synced_records,
    links.map(({ link, fields }) => ({
      id: link.id,
      changes: { ...columnsOf(synced_records, fields), updated_at: ctx.now },
    })),
  )
  await ctx.queueMany(
    links.map(({ link: { id, localId }, fields }) =>
      linkOp(id, { localId, ...fields, requiresEntityOpId: opIds.get(localId) }),
    ),
  )
}

function eventOp({ event, ofEvent }: Change): NewOperation {
  // `attributes` is always sent whole, and could overwrite changes from another device. To prevent that,
  // `expectedFields` tells the server which value the change is based on. Even if empty, `expectedFields` prevents the
  // change from restoring an event that another device has deleted.
  const expectedFields = ofEvent.attributes ? { attributes: event.attributes } : {}
  return {
    entity: 'entity',
    entityId: event.id,
    op: 'upsert',
    payload: { ...ofEvent, expectedFields },
  }
}

function newFields(link: LinkedEvent['link'], fields: LinkChange): LinkChange {
  return Object.fromEntries(
    Object.entries(fields).filter(([name, value]) => !isSameValue(Reflect.get(link, name), value)),
  )
}

/** The server applies this only after `requiresEntityOpId`, the operation for the event itself. */
function linkOp(
  linkId: string,
  payload: LinkChange & { requiresEntityOpId?: string },
): NewOperation {
  return { entity: 'synced_record', entityId: linkId, op: 'upsert', payload }
}

/**
 * Queues the changes as a bulk write, so that the person's own changes don't have to wait for them.
 * Changes to an event that already has unsent changes use the normal queue, to keep their order.
 */
async function writeInMatchingQueue<Item>(
  ctx: WriteContext,
  items: readonly Item[],
  idsOfItem: (item: Item) => readonly string[],
  write: (items: Item[]) => Promise<void>,
): Promise<void> {
  const unsentIds = await readUnsentIds(ctx.tx, items.flatMap(idsOfItem))
  const hasUnsentChanges = (item: Item) => idsOfItem(item).some((id) => unsentIds.has(id))
  await write(items.filter(hasUnsentChanges))
  await ctx.bulk(() => write(items.filter((item) => !hasUnsentChanges(item))))
}

function idsOf(linked: LinkedEvent | undefined): string[] {
  return linked ? [linked.link.id, linked.event.id] : []
}

async function readUnsentIds(tx: LibraryReader, ids: readonly string[]): Promise<Set<string>> {
  const rows = await tx.getAll<{ id: string }>(
    Sql`SELECT DISTINCT entity_id AS id FROM ${MAIN_OPS_SQL} WHERE entity_id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(ids)],
  )
  return new Set(rows.map(({ id }) => id))
}

async function readLinkedIds(
  tx: LibraryReader,
  connectionId: string,
  externalIds: readonly string[],
): Promise<Set<string>> {
  const rows = await tx.getAll<{ externalId: string }>(
    Sql`SELECT external_id AS externalId FROM synced_records
    WHERE connection_id = ? AND external_id IN ${JSON_LIST_SQL} AND deleted_at IS NULL`,
    [connectionId, JSON.stringify(externalIds)],
  )
  return new Set(rows.map(({ externalId }) => externalId))
}
