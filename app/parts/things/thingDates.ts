import { dayMonthToken } from '@fendles/core/dates/dayWording'
import { isoInstant } from '@fendles/core/dates/isoInstant'
import type { Moment } from '../../base/dates/useMoment'

/** "5 Mar", "5 Mar 2024" of a stored time or of a day that a page names; null for anything else. */
export function dayToken(time: string | null | undefined, { now, zone }: Moment): string | null {
  const text = time?.trim().replace(' ', 'T') ?? ''
  // Pages also name a year or an hour, which would be read as some day of it.
  const instant = /^\d{4}-\d{2}-\d{2}/.test(text) ? isoInstant(text, zone) : null
  return instant === null ? null : dayMonthToken(new Date(instant), now, zone)
}
