import type { EventTimes } from '../dates/eventTimes'
import { DAY_MS, dayKeyInZone, instantToWall, readableZone, wallToInstant } from '../dates/zones'
import { floorDay, instantKeyToMs, utcText } from './wallTime'

const MINUTE_MS = 60_000

type SeriesMoveRefusal = 'repeat_has_dates' | 'repeat_has_end' | 'repeat_has_own_days'

/** The times of the whole series when one of its dates moves from `before` to `after`. */
export function shiftedSeriesTimes(
  series: EventTimes,
  before: EventTimes,
  after: EventTimes,
  viewerZone: string,
): EventTimes {
  const { allDay, timezone } = series
  const zone = readableZone(timezone)
  const isFloating = !allDay && !timezone
  const start = readInstant(series.startsAt)
  const oldDate = readInstant(before.startsAt)
  const newDate = readInstant(after.startsAt)
  if (start === null || oldDate === null || newDate === null) return timesOf(series)
  const zoneBefore = allDay ? (before.timezone ?? zone) : zone
  const zoneAfter = allDay ? (after.timezone ?? zone) : isFloating ? viewerZone : zone
  const oldWall = instantToWall(oldDate, zoneBefore)
  const newWall = instantToWall(newDate, zoneAfter)
  const startWall = instantToWall(start, zone) + floorDay(newWall) - floorDay(oldWall)
  const clock = Math.floor((newWall - floorDay(newWall)) / MINUTE_MS) * MINUTE_MS
  const newStartWall = allDay ? startWall : floorDay(startWall) + clock
  const newStart = wallToInstant(newStartWall, zone)
  const newEnd = readInstant(after.endsAt)
  const times = { startsAt: utcText(newStart), allDay, timezone }
  if (newEnd === null) return { ...times, endsAt: null }
  if (!allDay) return { ...times, endsAt: utcText(newStart + newEnd - newDate) }
  const days = Math.max(1, Math.round((instantToWall(newEnd, zoneAfter) - newWall) / DAY_MS))
  return { ...times, endsAt: utcText(wallToInstant(newStartWall + days * DAY_MS, zone)) }
}

/** Why a whole series can't move: its repeat names days that would stay behind. */
export function seriesMoveRefusal(
  series: EventTimes & { repeatRule: string | null },
  newTimes: EventTimes,
): SeriesMoveRefusal | null {
  const { startsAt, allDay, timezone, repeatRule } = series
  const text = repeatRule ?? ''
  const start = readInstant(startsAt)
  const newStart = readInstant(newTimes.startsAt)
  const staysPut =
    start === newStart && allDay === newTimes.allDay && timezone === newTimes.timezone
  if (staysPut) return null
  if (/^\s*(EXDATE|RDATE)/im.test(text)) return 'repeat_has_dates'
  if (/(^|[;:])UNTIL=/im.test(text)) return 'repeat_has_end'
  const hasOwnDays = /(^|[;:])BY(DAY|MONTHDAY|YEARDAY|MONTH|WEEKNO|SETPOS)=/im.test(text)
  if (!hasOwnDays || allDay !== newTimes.allDay || start === null || newStart === null) return null
  const zone = readableZone(timezone)
  return dayKeyInZone(start, zone) === dayKeyInZone(newStart, zone) ? null : 'repeat_has_own_days'
}

function timesOf({ startsAt, endsAt, allDay, timezone }: EventTimes): EventTimes {
  return { startsAt, endsAt, allDay, timezone }
}

function readInstant(text: string | null): number | null {
  return text === null ? null : instantKeyToMs(text)
}
