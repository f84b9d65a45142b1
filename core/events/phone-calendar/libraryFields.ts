import { collapseWhitespace } from '../../ids/textFolding'
import { eventWhenOf } from '../eventDays'
import { type EventTimes, type EventWhen, eventTimesOf, eventTimesProblem } from '../eventTimes'
import type { SyncedFields } from './calendarFields'

type LibrarySide = EventTimes & {
  name: string
  /** The name and address of the linked place. */
  placeWords: string | null
  attributes: Record<string, unknown>
}

/** Null if the event has no time. */
export function syncedFieldsOf(event: LibrarySide): SyncedFields | null {
  const when = eventWhenOf(event)
  if (when === null) return null
  const { placeWords, attributes } = event
  return {
    name: event.name,
    location: wordsOrNull(placeWords) ?? wordsOrNull(attributes.venueName),
    link: wordsOrNull(attributes.link),
    ...timeFieldsOf(when),
  }
}

export function timeFieldsOf(when: EventWhen): Omit<SyncedFields, 'name' | 'location' | 'link'> {
  const lastDay = when.allDay ? (when.lastDay ?? when.day) : null
  return when.allDay
    ? { allDay: true, startsAt: null, endsAt: null, startDay: when.day, endDay: lastDay }
    : {
        allDay: false,
        startsAt: when.startsAt,
        endsAt: when.endsAt ?? null,
        startDay: null,
        endDay: null,
      }
}

export function whenOfFields(fields: SyncedFields): EventWhen | null {
  const { allDay, startsAt, endsAt, startDay, endDay } = fields
  if (allDay) {
    if (startDay === null) return null
    return { allDay, day: startDay, lastDay: endDay !== null && endDay > startDay ? endDay : null }
  }
  if (startsAt === null) return null
  return { startsAt, endsAt: endsAt !== null && endsAt >= startsAt ? endsAt : null }
}

/**
 * Converts a calendar's fields to event columns. All-day events use the phone's time zone.
 * Calendars give no zone for timed events, so the event keeps its own. Null for invalid times.
 */
export function timesOfFields(
  fields: SyncedFields,
  { phoneZone, timezone }: { phoneZone: string; timezone: string | null },
): EventTimes | null {
  const when = whenOfFields(fields)
  const times = when && eventTimesOf(when, phoneZone)
  if (!times) return null
  const columns = times.allDay ? times : { ...times, timezone }
  return eventTimesProblem(columns) === null ? columns : null
}

/** Sets `location` and `link` if defined. If neither is, returns `attributes` itself. */
export function attributesWith(
  attributes: Record<string, unknown>,
  { location, link }: Partial<SyncedFields>,
): Record<string, unknown> {
  if (location === undefined && link === undefined) return attributes
  const { venueName, link: oldLink, ...others } = attributes
  return {
    ...others,
    ...named('venueName', location === undefined ? venueName : location),
    ...named('link', link === undefined ? oldLink : link),
  }
}

function named(name: string, value: unknown): Record<string, unknown> {
  return value === undefined || value === null ? {} : { [name]: value }
}

function wordsOrNull(value: unknown): string | null {
  return typeof value === 'string' ? collapseWhitespace(value).trim() || null : null
}
