import { isDayKey, startOfDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { SyncedFields } from '@fendles/core/events/phone-calendar/calendarFields'
import { timeFieldsOf, whenOfFields } from '@fendles/core/events/phone-calendar/libraryFields'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { addressesInText } from '@fendles/core/links/addressesInText'
import type { PhoneEvent, PhoneEventFields, PhoneEventRef } from './phoneCalendarPort'

const UNNAMED = 'Untitled event'
const DEFAULT_LENGTH_MS = 3_600_000

/**
 * The library's id for a phone event. The phone uses one id for all occurrences of a repeating
 * event, so the library's id also contains the `originalStart` of the occurrence.
 */
export function externalIdOf({ id, originalStart }: Pick<PhoneEvent, 'id' | 'originalStart'>) {
  return originalStart === null ? id : `${id}@${originalStart}`
}

/** Splits at the last "@", because the phone's ids can contain one too. */
export function splitExternalId(externalId: string): Pick<PhoneEvent, 'id' | 'originalStart'> {
  const separatorIndex = externalId.lastIndexOf('@')
  const start = externalId.slice(separatorIndex + 1)
  const isDate = separatorIndex > 0 && (isDayKey(start) || /^\d{4}-\d{2}-\d{2}T.*Z$/.test(start))
  return isDate
    ? { id: externalId.slice(0, separatorIndex), originalStart: start }
    : { id: externalId, originalStart: null }
}

/**
 * The id that an occurrence of a repeating event gets when it changes between all-day and timed. On
 * the phone, its `originalStart` then changes from a day to a time, or back. Null for a single
 * event.
 */
export function otherExternalIdOf(externalId: string, zone: string): string | null {
  const { id, originalStart } = splitExternalId(externalId)
  if (originalStart === null) return null
  const other = isDayKey(originalStart)
    ? new Date(startOfDay(originalStart, zone)).toISOString()
    : dayKeyInZone(Date.parse(originalStart), zone)
  return externalIdOf({ id, originalStart: other })
}

export function fieldsOfPhoneEvent({ title, location, url, when }: PhoneEvent): SyncedFields {
  return {
    name: title,
    location: (location && collapseWhitespace(location).trim()) || null,
    link: firstLinkIn(url) ?? firstLinkIn(location),
    ...timeFieldsOf(when),
  }
}

export function phoneFieldsOf(
  changed: Partial<SyncedFields>,
  next: SyncedFields,
): Partial<PhoneEventFields> {
  const isMoved = ['allDay', 'startsAt', 'endsAt', 'startDay', 'endDay'].some((name) =>
    Object.hasOwn(changed, name),
  )
  const when = isMoved ? whenOnPhone(next) : null
  return {
    ...(changed.name !== undefined && { title: next.name ?? UNNAMED }),
    ...(changed.location !== undefined && { location: next.location }),
    ...(changed.link !== undefined && { url: next.link }),
    ...(when && { when }),
  }
}

/** Null for an event without a time, which phone calendars don't support. */
export function newPhoneEvent(fields: SyncedFields): PhoneEventFields | null {
  const when = whenOnPhone(fields)
  const { name, location, link } = fields
  return when && { title: name ?? UNNAMED, location, url: link, when }
}

export function phoneRefOf(
  event: { externalId: string; calendarId: string },
  fields: SyncedFields,
): PhoneEventRef | null {
  const when = whenOfFields(fields)
  return when && { ...splitExternalId(event.externalId), calendarId: event.calendarId, when }
}

/** Adds an end time if there is none, because phone calendars require one. */
function whenOnPhone(fields: SyncedFields) {
  const when = whenOfFields(fields)
  if (when === null || when.allDay || when.endsAt != null) return when
  const endsAt = new Date(Date.parse(when.startsAt) + DEFAULT_LENGTH_MS).toISOString()
  return { ...when, endsAt }
}

/** Ignores addresses that only open an app, such as `message:`. */
export function firstLinkIn(text: string | null): string | null {
  const [link = null] = text === null ? [] : addressesInText(text)
  return link
}
