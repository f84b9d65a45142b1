import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { requestCalendarRead } from '@fendles/client/phone-calendar/requestCalendarRead'
import {
  type EventReadRow,
  eventFromRead,
  SELECT_EVENTS_SQL,
  type StoredEvent,
} from '@fendles/client/reads/events/eventReads'
import { makeRead, readOnce } from '@fendles/client/reads/makeRead'
import { createEvent } from '@fendles/client/writes/events/createEvent'
import { phoneCalendar } from '@fendles/client/writes/events/phoneCalendar'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import {
  type EventTimes,
  type EventWhen,
  eventTimesOf,
  timesOf,
} from '@fendles/core/events/eventTimes'
import { Sql } from '@fendles/core/schema/sql'
import { whenOfSpan } from '../../base/dates/eventSpan'
import { activeTimezone } from '../../base/dates/useActiveTimezone'
import { timedSpan } from '../../base/dates/whenSpan'
import { clockNow } from '../../base/platform/clock/clock'
import { changeEvent, type EventChanges } from '../../parts/events/eventChanges'
import { phoneCalendarActions } from '../../parts/phone-calendar/phoneCalendarActions'
import { toggled } from './seeds'

// Changes events in the library, not in the phone's calendar. Used by `scenarioGroups.ts`.

const RENAMED = ' (renamed here)'
const HOUR_MS = 3_600_000
/** New events are spread over this many days. */
const DAYS_AHEAD = 50
const START_MINUTE = 15 * 60

/** Renaming an event a second time restores its old name. */
export function renameInLibrary(
  client: LibraryClient,
  prefix: string,
  scope: 'this' | 'all',
): Promise<string> {
  const rename = ({ name }: StoredEvent) => ({ name: toggled(name, RENAMED) })
  return changeInLibrary(client, { prefix, scope, change: rename })
}

export function moveAnHour(client: LibraryClient, prefix: string): Promise<string> {
  const move = (event: StoredEvent) => ({ when: hourLater(event) })
  return changeInLibrary(client, { prefix, scope: 'all', change: move })
}

function hourLater({ startsAt, endsAt }: EventTimes): EventWhen | undefined {
  if (startsAt === null) return undefined
  const later = (instant: string) => new Date(Date.parse(instant) + HOUR_MS).toISOString()
  return { startsAt: later(startsAt), endsAt: endsAt && later(endsAt) }
}

type Change = {
  prefix: string
  scope: 'this' | 'all'
  change(event: StoredEvent): EventChanges
}

async function changeInLibrary(
  client: LibraryClient,
  { prefix, scope, change }: Change,
): Promise<string> {
  // Prefer the second occurrence of a repeating event. The first one starts the series, so changing
  // it is a special case.
  const [first, event = first] = await eventsNamed(client, prefix)
  if (!event) return `There is no "${prefix}" event here. Read the calendar first.`
  await changeEvent(client, {
    event: { id: event.id, repeat: null, from: null, ...timesOf(event) },
    changes: change(event),
    scope,
    zone: activeTimezone(),
  })
  void requestCalendarRead('edit')
  return `Changed "${event.name}" here.`
}

async function eventsNamed(client: LibraryClient, prefix: string): Promise<StoredEvent[]> {
  const sql = Sql`${SELECT_EVENTS_SQL} WHERE entities.kind = 'event' AND entities.deleted_at IS NULL
    AND substr(entities.name, 1, ?) = ? ORDER BY entities.starts_at, entities.id LIMIT 2`
  const rows = await readOnce(client.db, makeRead<EventReadRow>(sql, [prefix.length, prefix]))
  return rows.map(eventFromRead)
}

/**
 * Creates events and copies them to the phone's calendar `calendarName`. From then on, all new events are copied there.
 */
export async function createAlsoOnPhone(
  client: LibraryClient,
  calendarName: string,
  names: readonly string[],
): Promise<string> {
  const connection = await phoneCalendar(client.db)
  const calendars = Object.entries(connection?.settings.calendars ?? {})
  const [calendarId] = calendars.find(([, one]) => one.name === calendarName && !one.gone) ?? []
  if (!calendarId) return `${calendarName} isn’t connected. Seed, connect and read first.`
  await phoneCalendarActions.setAlsoSendTo(calendarId)
  const zone = activeTimezone()
  const today = dayKeyInZone(clockNow(), zone)
  await client.write(async (ctx: WriteContext) => {
    for (const [index, name] of names.entries()) {
      const span = timedSpan(shiftDay(today, 1 + (index % DAYS_AHEAD)), START_MINUTE)
      const times = eventTimesOf(whenOfSpan(span, zone), zone)
      if (times) await createEvent(ctx, { name, times, calendarId })
    }
  })
  await requestCalendarRead('edit')
  return `Made ${names.length} here.`
}
