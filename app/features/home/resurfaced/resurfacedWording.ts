import type { NoteToResurface } from '@fendles/client/reads/notes/resurfacedNote'
import { isDayKey } from '@fendles/core/dates/dayKeys'
import { daysFromTodayKey, monthName } from '@fendles/core/dates/dayWording'
import { dayKeyInZone, monthKeyInZone } from '@fendles/core/dates/zones'

type Today = { today: string; zone: string }

/** Why the note is relevant now: "travel in 3 days", "garden is active again". */
export function whyNow({ comingAt, fendleName }: NoteToResurface, { today, zone }: Today): string {
  const fendle = fendleName?.toLowerCase() ?? ''
  if (comingAt === null) return `${fendle} is active again`
  const day = isDayKey(comingAt) ? comingAt : dayKeyInZone(comingAt, zone)
  return `${fendle} ${comingWording(daysFromTodayKey(day, today) ?? 0)}`.trim()
}

function comingWording(days: number): string {
  if (days <= 0) return 'today'
  if (days === 1) return 'tomorrow'
  if (days < 7) return `in ${days} days`
  const weeks = Math.round(days / 7)
  return weeks === 1 ? 'in a week' : `in ${weeks} weeks`
}

/** "From March", or "From 2024" after a year. */
export function madeWording(createdAt: string, { today, zone }: Today): string {
  const month = monthKeyInZone(createdAt, zone)
  const isWithinAYear = month > `${Number(today.slice(0, 4)) - 1}${today.slice(4, 7)}`
  return `From ${isWithinAYear ? monthName(month) : month.slice(0, 4)}`
}
