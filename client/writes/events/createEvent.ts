import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { things } from '@fendles/core/schema/things'
import { pendingExternalId } from '@fendles/core/wire/calendarConnection'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'
import { fileThing } from '../things/thingFilings'
import { writeLink } from '../things/thingLinks'
import { addEventRow } from './addEventRow'
import { checkedEventName, checkedEventTimes, type EventFacts } from './eventFacts'
import { EventRuleError } from './eventRuleError'
import { phoneCalendar, readPhoneCalendarLater } from './phoneCalendar'

export type NewEvent = Pick<EventFacts, 'name' | 'times'> &
  Partial<EventFacts> & {
    noteId?: NoteId
    /** The phone calendar that gets a copy. */
    calendarId?: string
  }

export async function createEvent(ctx: WriteContext, event: NewEvent): Promise<ThingId> {
  const name = checkedEventName(event.name)
  const times = checkedEventTimes(event.times)
  const { placeId = null, fendleId, noteId, location, calendarId } = event
  const connectionId = calendarId && (await connectionFor(ctx.tx, calendarId))
  const id = ctx.newId()
  const attributes = location ? { venueName: location } : undefined
  await addEventRow(ctx, { id, name, ...times, venueEntityId: placeId, attributes })
  if (fendleId) await fileThing(ctx, { thingId: id, fendleId })
  if (noteId) await writeLink(ctx, { noteId, thingId: id })
  if (calendarId && connectionId) await copyToPhone(ctx, { eventId: id, calendarId, connectionId })
  return id
}

async function connectionFor(tx: LibraryReader, calendarId: string): Promise<string> {
  const connection = await phoneCalendar(tx)
  if (!connection || connection.status === 'disconnected') {
    throw new EventRuleError('Apple Calendar is not connected.')
  }
  const calendar = connection.settings.calendars[calendarId]
  if (!calendar || calendar.gone || !calendar.shown) {
    throw new EventRuleError('That calendar is not available.')
  }
  if (calendar.readOnly) {
    throw new EventRuleError('That calendar does not let Fendles add events.')
  }
  return connection.id
}

/** Asks the phone that reads the calendar to create the copy. */
async function copyToPhone(
  ctx: WriteContext,
  {
    eventId,
    calendarId,
    connectionId,
  }: { eventId: ThingId; calendarId: string; connectionId: string },
): Promise<void> {
  const id = ctx.newId()
  const externalId = pendingExternalId(eventId)
  // Nothing is synced yet, because the phone's calendar doesn't have the event.
  const syncedFields = {}
  await ctx.insert(synced_records, {
    id,
    connection_id: connectionId,
    local_table: things.name,
    local_id: eventId,
    external_id: externalId,
    external_parent_id: calendarId,
    origin: 'fendles',
    synced_fields: syncedFields,
    created_at: ctx.now,
    updated_at: ctx.now,
  })
  const payload = {
    connectionId,
    localTable: things.name,
    localId: eventId,
    externalId,
    externalParentId: calendarId,
    origin: 'fendles',
    readOnly: false,
    syncedFields,
  } as const
  await ctx.queue({ entity: 'synced_record', entityId: id, op: 'upsert', payload })
  await readPhoneCalendarLater(ctx)
}
