import { dayMonthToken } from '@fendles/core/dates/dayWording'
import { isoInstant } from '@fendles/core/dates/isoInstant'
import type { Moment } from '../../base/dates/useMoment'

/** Formats a stored time or a date from a web page as "5 Mar" or "5 Mar 2024". Null for anything else. */
export function dayToken(time: string | null | undefined, { now, zone }: Moment): string | null {
  const text = time?.trim().replace(' ', 'T') ?? ''
  // Web pages may also give just a year or a time, which would be parsed as an arbitrary day.
  const instant = /^\d{4}-\d{2}-\d{2}/.test(text) ? isoInstant(text, zone) : null
  return instant === null ? null : dayMonthToken(new Date(instant), now, zone)
}
