import type { CalendarEntry, ConnectionSettings } from '@fendles/core/wire/calendarConnection'
import type { ListedCalendar } from './phoneCalendarPort'

type Calendars = ConnectionSettings['calendars']

/**
 * Birthdays and subscribed calendars start hidden, because they would fill the library with events that nobody
 * planned.
 */
function startsShown({ type }: ListedCalendar): boolean {
  return type !== 'birthdays' && type !== 'subscribed'
}

export function isShownCalendar(calendar: CalendarEntry | undefined): boolean {
  return calendar?.shown === true && !calendar.gone
}

export function shownCalendarIds(calendars: Calendars): string[] {
  return Object.keys(calendars).filter((id) => isShownCalendar(calendars[id]))
}

/**
 * Maps the id of each listed calendar to its id in the settings. Calendars can get new ids on a phone, and have
 * different ids on each phone.
 */
export function calendarIdsInSettings(
  calendars: Calendars,
  listed: readonly ListedCalendar[],
): Map<string, string> {
  const listedIds = new Set(listed.map(({ id }) => id))
  const idsInSettings = new Map(listed.flatMap(({ id }) => (calendars[id] ? [[id, id]] : [])))
  const unlisted = new Map(Object.entries(calendars).filter(([id]) => !listedIds.has(id)))
  for (const calendar of listed) {
    if (idsInSettings.has(calendar.id)) continue
    const [id = calendar.id] =
      [...unlisted].find(([, entry]) => isSameCalendar(entry, calendar)) ?? []
    unlisted.delete(id)
    idsInSettings.set(calendar.id, id)
  }
  return idsInSettings
}

function isSameCalendar({ name, type, source }: CalendarEntry, listed: ListedCalendar): boolean {
  const isSameSource = source === undefined || source === listed.sourceName
  return type === listed.type && name === listed.title && isSameSource
}

/**
 * Updates the calendars in the settings to those that the phone lists. Remembers whether a missing calendar was shown,
 * in case it comes back. Returns the same object if nothing changed.
 */
export function withListedCalendars(
  calendars: Calendars,
  listed: readonly ListedCalendar[],
): Calendars {
  const idsInSettings = calendarIdsInSettings(calendars, listed)
  const entries = listed.map((calendar): [string, CalendarEntry] => {
    const id = idsInSettings.get(calendar.id) ?? calendar.id
    return [id, listedEntry(calendars[id], calendar)]
  })
  const present = new Set(idsInSettings.values())
  for (const [id, entry] of Object.entries(calendars)) {
    if (!present.has(id)) entries.push([id, goneEntry(entry)])
  }
  const isChanged = entries.some(([id, entry]) => entry !== calendars[id])
  return isChanged ? Object.fromEntries(entries) : calendars
}

function listedEntry(old: CalendarEntry | undefined, calendar: ListedCalendar): CalendarEntry {
  const { shownBeforeGone, ...rest } = old ?? {}
  const entry = {
    ...rest,
    name: calendar.title,
    colour: calendar.colour,
    readOnly: calendar.readOnly,
    type: calendar.type,
    gone: false,
    source: calendar.sourceName,
    shown: old && !old.gone ? old.shown : (shownBeforeGone ?? startsShown(calendar)),
  }
  const names = Object.keys({ ...old, ...entry })
  const isSame = names.every((name) => Reflect.get(old ?? {}, name) === Reflect.get(entry, name))
  return old && isSame ? old : entry
}

function goneEntry(entry: CalendarEntry): CalendarEntry {
  if (entry.gone && !entry.shown) return entry
  return { ...entry, gone: true, shown: false, shownBeforeGone: entry.shown }
}
