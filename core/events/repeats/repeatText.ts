import { compareTexts } from '../../values/compareTexts'
import type { RepeatReading, RepeatRule } from './repeatRule'
import { compactForm } from './wallTime'

/** Writes a repeat in its canonical form. Unreadable text stays as it is. */
export function repeatText(reading: RepeatReading): string {
  if (reading.kind === 'none') return ''
  if (reading.kind === 'unreadable') return reading.text
  return [
    ...reading.rules.map(repeatRuleText).sort(compareTexts),
    ...dateLines('EXDATE', reading.exdates),
    ...dateLines('RDATE', reading.rdates),
  ].join('\n')
}

export function repeatRuleText(rule: RepeatRule): string {
  const byDay = rule.byDay.map(({ weekday, nth }) => `${nth ?? ''}${weekday}`)
  const parts: [name: string, value: string | number | null][] = [
    ['FREQ', rule.freq],
    ['INTERVAL', rule.interval === 1 ? null : rule.interval],
    ['COUNT', rule.count],
    ['UNTIL', rule.until && compactForm(rule.until)],
    ['BYMONTH', rule.byMonth.join()],
    ['BYWEEKNO', rule.byWeekNo.join()],
    ['BYYEARDAY', rule.byYearDay.join()],
    ['BYMONTHDAY', rule.byMonthDay.join()],
    ['BYDAY', byDay.join()],
    ['BYHOUR', rule.byHour.join()],
    ['BYMINUTE', rule.byMinute.join()],
    ['BYSECOND', rule.bySecond.join()],
    ['BYSETPOS', rule.bySetPos.join()],
    ['WKST', rule.weekStart],
  ]
  const given = parts.filter(([, value]) => value !== null && value !== '')
  return `RRULE:${given.map(([name, value]) => `${name}=${value}`).join(';')}`
}

/** Sorts by kind: days, then local times, then instants. */
export function sortedDates(dates: readonly string[]): string[] {
  return [...new Set(dates)].sort((a, b) => a.length - b.length || compareTexts(a, b))
}

function dateLines(name: 'EXDATE' | 'RDATE', dates: readonly string[]): string[] {
  const days = dates.filter((date) => !date.includes('T'))
  const wallTimes = dates.filter((date) => date.includes('T') && !date.endsWith('Z'))
  const instants = dates.filter((date) => date.endsWith('Z'))
  return [
    { start: `${name};VALUE=DATE:`, dates: days },
    { start: `${name}:`, dates: wallTimes },
    { start: `${name}:`, dates: instants },
  ]
    .filter((line) => line.dates.length > 0)
    .map((line) => line.start + line.dates.map(compactForm).join())
}
