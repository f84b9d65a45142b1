import type { CalendarPermission } from '@fendles/client/phone-calendar/phoneCalendarPort'
import {
  READING_FACT_NAMES,
  type ReadingState,
  readingFactsOf,
  readingStateOf,
} from '@fendles/client/phone-calendar/readingFacts'
import {
  type PhoneConnection,
  phoneConnectionOf,
  phoneConnectionRead,
} from '@fendles/client/reads/events/phoneConnection'
import { libraryFactsRead } from '@fendles/client/reads/libraryFactReads'
import { periodOfDay } from '@fendles/core/events/readPeriods'
import { queryOptions, useQuery } from '@tanstack/react-query'
import { useRead } from '../../base/library/useRead'
import { getInstallId } from '../../base/platform/device-storage/installId'
import { phoneCalendar } from '../../base/platform/phone-calendar/phoneCalendar'

// The state of the connection to a phone's calendar. Undefined means that it is still loading.

/** Null if no calendar was ever connected. After disconnecting, its status is "disconnected". */
export function usePhoneConnection(): PhoneConnection | null | undefined {
  const { data, isFetched } = useRead(phoneConnectionRead(), phoneConnectionOf)
  return data ?? (isFetched ? null : undefined)
}

/** Whether this device imports the calendar, or did until it was disconnected. */
export function useIsReader(): boolean | undefined {
  const connection = usePhoneConnection()
  const { data: installId } = useQuery({
    queryKey: ['phone-calendar', 'install-id'],
    queryFn: getInstallId,
    staleTime: Number.POSITIVE_INFINITY,
  })
  if (connection === undefined || installId === undefined) return undefined
  return connection?.readerDevice === installId
}

/** The progress and results of imports on this device. */
export function useReadingState(): ReadingState | undefined {
  const { data, isFetched } = useRead(libraryFactsRead(READING_FACT_NAMES), stateOfRows)
  return isFetched ? data : undefined
}

export const calendarPermissionQuery = queryOptions({
  queryKey: ['phone-calendar', 'permission'],
  queryFn: async (): Promise<CalendarPermission> =>
    phoneCalendar ? phoneCalendar.permission() : 'restricted',
  // Checked each time, because people change the permission in the phone's settings.
  staleTime: 0,
})

export function useCalendarPermission(): CalendarPermission | undefined {
  return useQuery(calendarPermissionQuery).data
}

/** Whether the events of a day haven't been imported yet. Always false on devices that don't import them. */
export function useWaitsForPhone(): (day: string) => boolean {
  const connection = usePhoneConnection()
  const isReader = useIsReader() === true
  const isConnected = connection != null && connection.status !== 'disconnected'
  // Without permission, no more events will arrive.
  const isAllowed = useCalendarPermission() === 'allowed'
  const { data, isFetched } = useRead(libraryFactsRead(READING_FACT_NAMES), waitsForPhoneOf)
  return isReader && isConnected && isAllowed && isFetched ? data : neverWaits
}

type FactRow = { name: string; value: string }

const factsOf = (rows: readonly FactRow[]) =>
  readingFactsOf(new Map(rows.map(({ name, value }) => [name, value])))

const stateOfRows = (rows: readonly FactRow[]) => readingStateOf(factsOf(rows))

function waitsForPhoneOf(rows: readonly FactRow[]) {
  // Events are imported by half-year. Those of an `unwritten` one aren't all saved yet.
  const { periodsRead = [], unwritten = [] } = factsOf(rows)
  const written = new Set(periodsRead)
  for (const key of unwritten) written.delete(key)
  return (day: string) => !written.has(periodOfDay(day).key)
}

const neverWaits = () => false
