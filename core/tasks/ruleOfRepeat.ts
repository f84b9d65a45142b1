import type { Repeat } from '../dates/phrases/days/repeat'
import { at } from '../values/at'
import { formatRecurrence, parseRecurrence, WEEKDAYS } from './taskRepeat'

const FREQUENCIES = { day: 'DAILY', week: 'WEEKLY', month: 'MONTHLY', year: 'MONTHLY' } as const

/**
 * The rule for a repeat that somebody typed. Null if a task can't repeat exactly like that, as in "the first Monday of
 * every month".
 */
export function ruleOfRepeat(repeat: Repeat): string | null {
  const { unit, interval, weekdays, dates, nth, isComplete } = repeat
  if (!isComplete || nth !== null || dates.length > 1) return null
  const rule = formatRecurrence({
    freq: FREQUENCIES[unit],
    interval: unit === 'year' ? 12 * interval : interval,
    byDay: weekdays.map((day) => at(WEEKDAYS, day)),
    byMonthDay: dates[0] ?? null,
    from: null,
  })
  return parseRecurrence(rule) && rule
}
