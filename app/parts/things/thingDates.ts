import { dayMonthToken } from '@fendles/core/dates/dayWording'
import { isoInstant } from '@fendles/core/dates/isoInstant'
import type { Moment } from '../../base/dates/useMoment'

/** "5 Mar", "5 Mar 2024" of a stored time or of a day that a page names; null for anything else. */
export function dayToken(time: string | null | undefined, { now, zone }: Moment): string | null {
  const instant = time ? isoInstant(time.trim().replace(' ', 'T'), zone) : null
  return instant === null ? null : dayMonthToken(new Date(instant), now, zone)
}
