import { baseAfterSending } from '@fendles/core/events/phone-calendar/calendarFieldMerge'
import {
  fieldsSpan,
  isEmptyBase,
  type Span,
  type SyncedFields,
} from '@fendles/core/events/phone-calendar/calendarFields'
import { syncedFieldsOf } from '@fendles/core/events/phone-calendar/libraryFields'
import type { LinkPlan, PhoneEventPlan } from '@fendles/core/events/phone-calendar/planWindow'
import type { ThingId } from '@fendles/core/ids/recordId'
import { withoutEscapes } from '@fendles/core/values/withoutEscapes'
import { type ConnectionSettings, pendingExternalId } from '@fendles/core/wire/calendarConnection'
import type { LinkedEvent } from '../reads/events/phoneLinks'
import { seriesEditOf } from '../writes/events/phoneSeries'
import { isShownCalendar } from './calendarList'
import type { PhoneEvent } from './phoneCalendarPort'
import { externalIdOf, fieldsOfPhoneEvent } from './phoneFields'
import { fieldsOfSnapshot } from './seriesChange'

/** An event of the library that has a copy in the phone's calendar, had one, or will get one. */
export type LinkedPlan = LinkPlan & {
  eventId: ThingId
  /** The copy's start and end time. */
  span: Span | null
  /** The event's calendar is shown in the library. */
  isShown: boolean
  /** The phone no longer has the event's calendar. Its events stay in the library. */
  isCalendarGone: boolean
  /** The phone hasn't applied a change to the whole series yet. Other changes to the event wait for that. */
  waitsForSeries: boolean
}

export type FoundPlan = PhoneEventPlan & { event: PhoneEvent; fields: SyncedFields }

type LinkContext = {
  calendars: ConnectionSettings['calendars']
  /** By link id, fields that may not have reached the phone, because sending was interrupted. */
  sending: Record<string, Partial<SyncedFields>>
  zone: string
}

/** Null for an event without a time, which phone calendars don't support. */
export function planOfLink(
  { link, event }: LinkedEvent,
  { calendars, sending, zone }: LinkContext,
): LinkedPlan | null {
  const seriesEdit = seriesEditOf(link.syncedFields)
  const base: Partial<SyncedFields> = {
    ...link.syncedFields,
    // While an edit of the whole series is waiting, `before` contains the name and times that the
    // phone has now. Those in `syncedFields` can be older.
    ...(seriesEdit && fieldsOfSnapshot(seriesEdit.before)),
  }
  // If a deleted event has no row any more, `linkedEvents` builds it from its link, without times.
  const hasNoRow = event.deletedAt !== null && event.startsAt === null
  const libraryFields = hasNoRow ? base : syncedFieldsOf(event)
  if (libraryFields === null) return null
  const externalId = link.externalId ?? ''
  const isPending = externalId === pendingExternalId(event.id)
  const calendarId = link.externalParentId ?? ''
  const calendar = calendars[calendarId]
  // If the app was killed while it created the event, the phone may have the event, with the fields that were sent.
  const phoneFields = isPending ? { ...base, ...sending[link.id] } : base
  const fields = isEmptyBase(phoneFields) ? libraryFields : phoneFields
  return {
    linkId: link.id,
    eventId: event.id,
    externalId,
    calendarId,
    seriesId: link.seriesId,
    base: phoneFields,
    libraryFields,
    readOnly: calendar?.readOnly ?? link.readOnly,
    readOnlyStored: link.readOnly,
    libraryUpdatedAt: event.updatedAt,
    fendlesDelete: deleteChoiceOf(link.fendlesDelete),
    libraryDeletedAt: event.deletedAt,
    span: fieldsSpan(fields, zone),
    isPending,
    isShown: isShownCalendar(calendar),
    isCalendarGone: calendar?.gone === true,
    waitsForSeries: seriesEdit !== null,
  }
}

/**
 * Limits the modification time to now. If the clock was set back, the phone's changes would otherwise always
 * count as the latest.
 */
export function planOfPhoneEvent(event: PhoneEvent, now: number): FoundPlan {
  const { calendarId, id, originalStart, modifiedAt, mark } = event
  const isFromLater = modifiedAt !== null && Date.parse(modifiedAt) > now
  return {
    externalId: externalIdOf(event),
    calendarId,
    seriesId: originalStart === null ? null : id,
    fields: fieldsOfPhoneEvent(event),
    modifiedAt: isFromLater ? new Date(now).toISOString() : modifiedAt,
    linkId: mark,
    event,
  }
}

/** If sending was interrupted, adds the fields that reached the phone to the link's `base`. */
export function afterSending(
  link: LinkedPlan,
  found: FoundPlan,
  sending: LinkContext['sending'],
): LinkedPlan {
  const sent = sending[link.linkId]
  if (!sent || link.isPending) return link
  return { ...link, base: baseAfterSending(link.base ?? {}, sent, found.fields) }
}

/** Keeps the previous web address if the phone's differs only in escapes, because phones decode some of them. */
export function withKnownAddress(found: FoundPlan, { base }: LinkedPlan): FoundPlan {
  const { link } = found.fields
  const previous = base?.link
  if (!link || !previous || link === previous || withoutEscapes(link) !== withoutEscapes(previous))
    return found
  return { ...found, fields: { ...found.fields, link: previous } }
}

/** An occurrence that was changed on its own has its own id on the phone, but still belongs to its series. */
export function withKnownSeries(found: FoundPlan, { seriesId }: LinkedPlan): FoundPlan {
  return found.event.isDetached && seriesId !== null ? { ...found, seriesId } : found
}

function deleteChoiceOf(stored: string | null) {
  return stored === 'delete_there' || stored === 'keep_there' ? stored : null
}
