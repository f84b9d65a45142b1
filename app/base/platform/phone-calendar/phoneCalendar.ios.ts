import {
  type CalendarPermission,
  type PhoneCalendar,
  PhoneCalendarError,
  type PhoneEvent,
  type PhoneEventFields,
  type PhoneEventRef,
  type PhoneGuest,
} from '@fendles/client/phone-calendar/phoneCalendarPort'
import { shiftDay, startOfDay } from '@fendles/core/dates/dayKeys'
import { DAY_MS, dayKeyInZone, getDeviceTimezone } from '@fendles/core/dates/zones'
import type { EventWhen } from '@fendles/core/events/eventTimes'
import * as access from 'expo-calendar'
import * as calendar from 'expo-calendar/legacy'

/** An occurrence may have been moved, so search this long before and after its expected time. */
const SEARCH_MS = 31 * DAY_MS

/** How far to search for an unchanged occurrence of a series, which may repeat only once a year. */
const SERIES_SEARCH_MS = 400 * DAY_MS

export const phoneCalendar: PhoneCalendar | null = {
  permission: () => readPermission(),

  async requestPermission() {
    // The answer is read from the permissions afterwards.
    await access.requestCalendarPermissions().catch(() => {})
    return readPermission()
  },

  listCalendars: () =>
    withCalendarErrors(async () => {
      const listed = await calendar.getCalendarsAsync(calendar.EntityTypes.EVENT)
      return listed.map(({ id, title, color, allowsModifications, type, source }) => ({
        id,
        title,
        colour: color,
        readOnly: !allowsModifications,
        type: type ?? '',
        sourceName: source.name || null,
      }))
    }),

  listEvents: ({ calendarIds, from, to }) =>
    withCalendarErrors(() => listEvents(calendarIds, Date.parse(from), Date.parse(to))),

  findEvent: (ref) =>
    withCalendarErrors(async () => {
      const found = await findStored(ref)
      return found && phoneEventOf(found)
    }),

  findSeriesStart: ({ id }) => withCalendarErrors(async () => phoneEventOf(await storedSeries(id))),

  readGuests: (ref) =>
    withCalendarErrors(async () => {
      const { id, ...event } = await storedEvent(ref)
      const guests = await calendar.getAttendeesForEventAsync(id, occurrenceAt(event))
      return guests.map(({ name, isCurrentUser = false, status }) => ({
        // For guests without a name, calendars return the email address, which shouldn't be stored.
        name: !name || name.includes('@') ? 'Guest' : name,
        isSelf: isCurrentUser,
        answer: ANSWERS[status] ?? 'unanswered',
      }))
    }),

  createEvent: (calendarId, fields, mark) =>
    withCalendarErrors(async () => {
      const details = { ...detailsOf(fields), notes: `${MARK_PREFIX}${mark}` }
      const id = await calendar.createEventAsync(calendarId, details)
      // The event exists, even if it can't be read back.
      const made = await calendar.getEventAsync(id).catch(() => null)
      const single = { originalStart: null, isDetached: false, modifiedAt: null }
      return (made && phoneEventOf(made)) ?? { ...fields, ...single, id, calendarId, mark }
    }),

  removeMark: ({ id }) =>
    withCalendarErrors(async () => {
      const stored = await calendar.getEventAsync(id)
      const notes = stored.notes?.replace(MARK_LINE, '') ?? ''
      // If the event repeats by now, this removes the mark from all its occurrences.
      await calendar.updateEventAsync(
        id,
        { ...requiredFieldsOf(stored), notes },
        { futureEvents: true },
      )
    }),

  updateEvent: (ref, fields, scope) =>
    withCalendarErrors(async () => {
      const isSeries = scope === 'this_and_later'
      const stored = isSeries ? await storedSeries(ref.id) : await storedEvent(ref)
      // If only this occurrence has changed, it has a new id.
      const id = await changeStored(stored, detailsOf(fields), isSeries)
      const before = phoneEventOf(stored)
      const after = await findStored({ ...ref, id, when: fields.when ?? ref.when })
      return (after && phoneEventOf(after)) ?? { ...(before ?? throwNotFound()), ...fields }
    }),

  deleteEvent: (ref) =>
    withCalendarErrors(async () => {
      const stored = await storedEvent(ref)
      await calendar.deleteEventAsync(stored.id, occurrenceAt(stored))
    }),
}

const ANSWERS: Record<string, PhoneGuest['answer']> = {
  accepted: 'accepted',
  declined: 'declined',
  tentative: 'maybe',
}

/** Precedes the mark in an event's notes. The mark identifies a new event until the app has stored the event's id. */
const MARK_PREFIX = 'fendles:'
const MARK_LINE = new RegExp(`\\s*${MARK_PREFIX}([\\w-]+)`)

async function readPermission(): Promise<CalendarPermission> {
  try {
    const full = await access.getCalendarPermissions()
    if (full.granted) return 'allowed'
    if (full.status === 'undetermined' && full.canAskAgain) return 'undetermined'
    return (await access.getCalendarPermissions(true)).granted ? 'write_only' : 'denied'
  } catch {
    return 'denied'
  }
}

async function listEvents(ids: readonly string[], from: number, to: number): Promise<PhoneEvent[]> {
  const events = await calendar.getEventsAsync([...ids], new Date(from), new Date(to))
  // Read the time zone only once, because that is slow and there may be thousands of events.
  const zone = getDeviceTimezone()
  return events.flatMap((event) => phoneEventOf(event, zone) ?? [])
}

async function storedEvent(ref: PhoneEventRef): Promise<calendar.Event> {
  return (await findStored(ref)) ?? throwNotFound()
}

function throwNotFound(): never {
  throw new PhoneCalendarError('not_found', 'This event is no longer in the phone’s calendar.')
}

/**
 * Finds an event by its id. Searches for an occurrence of a series near its last known time, then
 * near its original one.
 */
async function findStored(ref: PhoneEventRef): Promise<calendar.Event | null> {
  let first: calendar.Event
  try {
    first = await calendar.getEventAsync(ref.id)
  } catch (error) {
    if (errorKind(error) === 'not_found') return null
    throw error
  }
  if (ref.originalStart === null) return first
  for (const time of [startOf(ref.when), instantOf(ref.originalStart)]) {
    const [from, to] = [new Date(time - SEARCH_MS), new Date(time + SEARCH_MS)]
    const events = await calendar.getEventsAsync([first.calendarId], from, to)
    const found = events.find(
      (event) => event.id === ref.id && phoneEventOf(event)?.originalStart === ref.originalStart,
    )
    if (found) return found
  }
  return null
}

/**
 * Returns the first occurrence of a series. If someone has changed only that occurrence, takes its
 * title, length and other details from the next one that nobody has changed.
 */
async function storedSeries(id: string): Promise<calendar.Event> {
  const first = await calendar.getEventAsync(id)
  const start = timeOf(first.originalStartDate)
  if (!first.isDetached || start === null) return first
  const [from, to] = [new Date(start), new Date(start + SERIES_SEARCH_MS)]
  const events = await calendar.getEventsAsync([first.calendarId], from, to)
  const unchanged = events.find((event) => event.id === id && !event.isDetached)
  if (!unchanged) return first
  const length = (timeOf(unchanged.endDate) ?? 0) - (timeOf(unchanged.startDate) ?? 0)
  return {
    ...unchanged,
    startDate: from,
    originalStartDate: from,
    endDate: new Date(start + length),
  }
}

/** Selects one occurrence of a series. Without this option, the first one would be used. */
function occurrenceAt({ startDate }: Pick<calendar.Event, 'startDate'>) {
  return { instanceStartDate: new Date(startDate).toISOString() }
}

function phoneEventOf(event: calendar.Event, zone = getDeviceTimezone()): PhoneEvent | null {
  const start = timeOf(event.startDate)
  if (start === null) return null
  const end = timeOf(event.endDate)
  const allDay = event.allDay === true
  const repeats = event.isDetached === true || Boolean(event.recurrenceRule)
  const planned = timeOf(event.originalStartDate) ?? start
  const modified = timeOf(event.lastModifiedDate)
  // An event that ends at midnight doesn't last into the next day.
  const lastMoment = Math.max(start, (end ?? start) - 1000)
  const when: EventWhen = allDay
    ? { allDay, day: dayKeyInZone(start, zone), lastDay: dayKeyInZone(lastMoment, zone) }
    : { startsAt: textOf(start), endsAt: end === null ? null : textOf(end) }
  const originalStart = allDay ? dayKeyInZone(planned, zone) : textOf(planned)
  return {
    id: event.id,
    calendarId: event.calendarId,
    title: event.title ?? '',
    location: event.location || null,
    // The phone returns URLs with decoded characters, including spaces.
    url: event.url ? encodeURI(event.url) : null,
    when,
    originalStart: repeats ? originalStart : null,
    isDetached: event.isDetached === true,
    modifiedAt: modified === null ? null : textOf(modified),
    mark: event.notes?.match(MARK_LINE)?.[1] ?? null,
  }
}

/**
 * Changes an event and returns its id afterwards. `updateEventAsync` sets all details, which removes the position on the
 * map from the event's location and some kinds of alarms. So it is only used for events that aren't listed, such as the
 * original first occurrence of a series if someone has changed it.
 */
async function changeStored(
  stored: calendar.Event,
  details: ReturnType<typeof detailsOf>,
  isSeries: boolean,
): Promise<string> {
  const start = new Date(stored.startDate)
  const owner = await access.ExpoCalendar.get(stored.calendarId)
  const listed = await owner.listEvents(start, new Date(start.getTime() + 1000))
  const event = listed.find(
    ({ id, startDate, isDetached }) =>
      id === stored.id && timeOf(startDate) === start.getTime() && isDetached === stored.isDetached,
  )
  if (!event) {
    const options = isSeries ? { futureEvents: true } : occurrenceAt(stored)
    return calendar.updateEventAsync(
      stored.id,
      { ...requiredFieldsOf(stored), ...details },
      options,
    )
  }
  const changed = isSeries ? event.getOccurrenceSync({ futureEvents: true }) : event
  await changed.update(details)
  return changed.id
}

/** Pass these fields with every `updateEventAsync`, because it clears missing ones. */
function requiredFieldsOf({
  title,
  location,
  notes,
  alarms,
  availability,
  allDay,
}: calendar.Event) {
  // The phone returns null for an event without notes, but doesn't accept that.
  return { title, location, notes: notes ?? '', alarms, availability, allDay }
}

function detailsOf({ title, location, url, when }: Partial<PhoneEventFields>) {
  return {
    ...(title !== undefined && { title }),
    // An empty text removes the old value.
    ...(location !== undefined && { location: location ?? '' }),
    ...(url !== undefined && { url: url ?? '' }),
    ...(when && timesOf(when)),
  }
}

function timesOf(when: EventWhen) {
  const zone = getDeviceTimezone()
  const endsAt = when.allDay
    ? startOfDay(shiftDay(when.lastDay ?? when.day, 1), zone) - 1000
    : Date.parse(when.endsAt ?? when.startsAt)
  return {
    allDay: when.allDay === true,
    startDate: new Date(startOf(when)),
    endDate: new Date(endsAt),
  }
}

function startOf(when: EventWhen): number {
  return when.allDay ? instantOf(when.day) : instantOf(when.startsAt)
}

/** Parses an instant, or a day, which begins at midnight on this phone. */
function instantOf(text: string): number {
  return text.length === 10 ? startOfDay(text, getDeviceTimezone()) : Date.parse(text)
}

function timeOf(value: string | Date | undefined): number | null {
  const time = value === undefined ? Number.NaN : new Date(value).getTime()
  return Number.isNaN(time) ? null : time
}

function textOf(time: number): string {
  return new Date(time).toISOString()
}

async function withCalendarErrors<Result>(work: () => Promise<Result>): Promise<Result> {
  try {
    return await work()
  } catch (error) {
    if (error instanceof PhoneCalendarError) throw error
    const message = error instanceof Error ? error.message : String(error)
    throw new PhoneCalendarError(errorKind(error), message, { cause: error })
  }
}

/** The type of error can only be recognized by its code and message. */
function errorKind(error: unknown): PhoneCalendarError['kind'] {
  const code = error instanceof Error && 'code' in error ? String(error.code) : ''
  const text = `${code} ${error instanceof Error ? error.message : String(error)}`.toLowerCase()
  if (text.includes('permission')) return 'permission'
  return /not.?found|not be found|no longer exists/.test(text) ? 'not_found' : 'store'
}
