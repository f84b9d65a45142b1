import { shiftDay } from '../dates/dayKeys'
import { storedInstant } from '../dates/isoInstant'
import { parsedJson } from '../values/parsedJson'
import { isRecord } from '../values/recordOf'

const MAX_PERIODS = 400
const INSTANT = /T.*(?:Z|[+-]\d{2}:?\d{2})$/

/** Half a calendar year. Stored `ReadPeriods` may name it by its key or its alias. */
export type Period = { key: string; alias: string; firstDay: string; lastDay: string }

/** When each period was last read from the phone's calendar. */
type ReadPeriods = Record<string, string>

type CalendarReadState = {
  connected: boolean
  /** The format version of the data about the phone's calendar. Below 2, it doesn't include `readPeriods`. */
  copyShape: number | null
  readPeriods: ReadPeriods | null
}

export function periodOfDay(dayKey: string): Period {
  const year = dayKey.slice(0, 4)
  return Number(dayKey.slice(5, 7)) <= 6
    ? {
        key: `${year}-01`,
        alias: `${year}-H1`,
        firstDay: `${year}-01-01`,
        lastDay: `${year}-06-30`,
      }
    : {
        key: `${year}-07`,
        alias: `${year}-H2`,
        firstDay: `${year}-07-01`,
        lastDay: `${year}-12-31`,
      }
}

/** Returns the period of `fromDay` even if `toDay` is earlier. */
export function periodsBetween(fromDay: string, toDay: string): Period[] {
  const periods = [periodOfDay(fromDay)]
  for (let last = periods[0]; last && last.lastDay < toDay; last = periods.at(-1)) {
    if (periods.length === MAX_PERIODS) break
    periods.push(periodOfDay(shiftDay(last.lastDay, 1)))
  }
  return periods
}

/** Whether events on this day have been read from the phone's calendar. Nothing uses this yet. */
export function dayIsRead(state: CalendarReadState, dayKey: string): boolean {
  const { connected, copyShape, readPeriods } = state
  if (!connected || copyShape === null || copyShape < 2) return true
  const { key, alias } = periodOfDay(dayKey)
  return (
    readPeriods !== null && (Object.hasOwn(readPeriods, key) || Object.hasOwn(readPeriods, alias))
  )
}

export function firstUnreadDay(
  state: CalendarReadState,
  fromDay: string,
  toDay: string,
): string | null {
  const unread = periodsBetween(fromDay, toDay).find(({ firstDay }) => !dayIsRead(state, firstDay))
  if (!unread) return null
  return unread.firstDay > fromDay ? unread.firstDay : fromDay
}

/** Skips invalid entries, so that their periods are read from the calendar again. */
export function readPeriodsOf(value: unknown): ReadPeriods {
  const map = parsedJson(value)
  if (!isRecord(map)) return {}
  return Object.fromEntries(
    Object.entries(map).filter(
      (entry): entry is [string, string] => entry[0] !== '' && isInstantText(entry[1]),
    ),
  )
}

function isInstantText(value: unknown): boolean {
  return typeof value === 'string' && INSTANT.test(value) && storedInstant(value) !== null
}
