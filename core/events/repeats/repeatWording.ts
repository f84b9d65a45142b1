import { describeRecurrence, ordinal, ruleFrom, WEEKDAY_WORDING } from '../../tasks/taskRepeat'
import { count } from '../../wording/count'
import { parseRepeat } from './parseRepeat'
import type { RepeatRule } from './repeatRule'
import { repeatRuleText } from './repeatText'

/** "every year until 2030-05-01". Null for rules that can't be read or would need a long sentence. */
export function repeatWording(repeat: string): string | null {
  // Removes the FROM part that the rules of postponed tasks have, because `parseRepeat` doesn't know it.
  const reading = parseRepeat(ruleFrom(repeat, null))
  if (reading.kind !== 'rules' || reading.rules.length !== 1 || reading.rdates.length > 0) {
    return null
  }
  const [rule] = reading.rules
  const often = rule && oftenWording({ ...rule, count: null, until: null, weekStart: null })
  if (!often) return null
  const { count: times, until } = rule
  const end = until ? ` until ${until.slice(0, 10)}` : times ? `, ${count(times, 'time')}` : ''
  const except = reading.exdates.map((date) => date.slice(0, 10)).join(', ')
  return `${often}${end}${except && `, except on ${except}`}`
}

function oftenWording(rule: RepeatRule): string | null {
  const { freq, interval, byDay, byMonthDay } = rule
  if (freq === 'YEARLY') {
    // Leave out the month and day, because the first occurrence shows them.
    const others = repeatRuleText({ ...rule, interval: 1, byMonth: [], byMonthDay: [] })
    const isOneDay = rule.byMonth.length < 2 && byMonthDay.length < 2
    if (!isOneDay || others !== 'RRULE:FREQ=YEARLY') return null
    return interval === 1 ? 'every year' : `every ${interval} years`
  }
  const [day, ...otherDays] = byDay
  if (day?.nth && otherDays.length === 0 && byMonthDay.length === 0 && day.nth >= -1) {
    const months = oftenWording({ ...rule, byDay: [] })
    const which = day.nth === -1 ? 'last' : ordinal(day.nth)
    return months && `${months} on the ${which} ${WEEKDAY_WORDING[day.weekday]}`
  }
  return describeRecurrence(repeatRuleText(rule).replace('RRULE:', ''))
}
