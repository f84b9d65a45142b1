import { FREQUENCIES, type RepeatRule, WEEKDAYS } from './repeatRule'
import { shortened, UnreadableRepeat } from './unreadableRepeat'
import { expandCompact } from './wallTime'

type NumberList = {
  field: NumberField
  min: number
  max: number
  /** Negative values count from the end. */
  signed: boolean
}
type NumberField = {
  [Field in keyof RepeatRule]: RepeatRule[Field] extends number[] ? Field : never
}[keyof RepeatRule]

const NUMBER_LISTS = new Map<string, NumberList>([
  ['BYSECOND', { field: 'bySecond', min: 0, max: 59, signed: false }],
  ['BYMINUTE', { field: 'byMinute', min: 0, max: 59, signed: false }],
  ['BYHOUR', { field: 'byHour', min: 0, max: 23, signed: false }],
  ['BYMONTHDAY', { field: 'byMonthDay', min: 1, max: 31, signed: true }],
  ['BYYEARDAY', { field: 'byYearDay', min: 1, max: 366, signed: true }],
  ['BYWEEKNO', { field: 'byWeekNo', min: 1, max: 53, signed: true }],
  ['BYMONTH', { field: 'byMonth', min: 1, max: 12, signed: false }],
  ['BYSETPOS', { field: 'bySetPos', min: 1, max: 366, signed: true }],
])

const MAX_SUBDAILY_INTERVAL = 1_000_000

export function readRule(text: string): RepeatRule {
  const rule: RepeatRule = {
    freq: 'DAILY',
    interval: 1,
    count: null,
    until: null,
    bySecond: [],
    byMinute: [],
    byHour: [],
    byDay: [],
    byMonthDay: [],
    byYearDay: [],
    byWeekNo: [],
    byMonth: [],
    bySetPos: [],
    weekStart: null,
  }
  const seenParts = new Set<string>()
  for (const part of text.split(';').filter((part) => part.trim() !== '')) {
    const equals = part.indexOf('=')
    if (equals < 0) throw new UnreadableRepeat(`The rule part "${shortened(part)}" has no value.`)
    const name = part.slice(0, equals).trim().toUpperCase()
    const value = part.slice(equals + 1).trim()
    if (seenParts.has(name)) throw new UnreadableRepeat(`The rule part ${name} is given twice.`)
    if (value === '') throw new UnreadableRepeat(`The rule part ${name} has no value.`)
    seenParts.add(name)
    readPart(rule, name, value)
  }
  const problem = seenParts.has('FREQ') ? problemOf(rule) : 'The rule has no FREQ.'
  if (problem) throw new UnreadableRepeat(problem)
  return rule
}

function readPart(rule: RepeatRule, name: string, value: string) {
  const list = NUMBER_LISTS.get(name)
  if (list) {
    rule[list.field] = readNumbers(name, value, list)
    return
  }
  switch (name) {
    case 'FREQ':
      rule.freq = oneOf(FREQUENCIES, value, `The frequency ${shortened(value)} is not known.`)
      return
    case 'INTERVAL':
      rule.interval = readPositive(name, value)
      return
    case 'COUNT':
      rule.count = readPositive(name, value)
      return
    case 'UNTIL':
      rule.until = expandCompact(value.toUpperCase())
      if (rule.until !== null) return
      throw new UnreadableRepeat(`UNTIL "${shortened(value)}" is not a date or a date and time.`)
    case 'BYDAY':
      rule.byDay = readWeekdays(value)
      return
    case 'WKST':
      rule.weekStart = oneOf(WEEKDAYS, value, 'WKST is not a weekday.')
      return
    default:
      throw new UnreadableRepeat(`The rule part ${shortened(name)} is not read by this engine.`)
  }
}

function oneOf<T extends string>(values: readonly T[], text: string, reason: string): T {
  const value = values.find((value) => value === text.toUpperCase())
  if (value === undefined) throw new UnreadableRepeat(reason)
  return value
}

function readPositive(name: string, value: string): number {
  if (/^\d{1,9}$/.test(value) && Number(value) > 0) return Number(value)
  throw new UnreadableRepeat(`${name} must be a whole number of at least 1.`)
}

function readNumbers(name: string, value: string, { min, max, signed }: NumberList): number[] {
  const pattern = signed ? /^[+-]?\d{1,4}$/ : /^\+?\d{1,4}$/
  const numbers = value.split(',').map((item) => (pattern.test(item) ? Number(item) : Number.NaN))
  if (numbers.every((n) => Math.abs(n) >= min && Math.abs(n) <= max)) {
    return [...new Set(numbers)].sort((a, b) => a - b)
  }
  throw new UnreadableRepeat(`${name} has a number out of its range.`)
}

function readWeekdays(value: string): RepeatRule['byDay'] {
  const reason = 'BYDAY is not a list of weekdays.'
  const byKey = new Map<number, RepeatRule['byDay'][number]>()
  for (const item of value.split(',')) {
    const [, number, code] = /^([+-]?\d{1,2})?([a-z]{2})$/i.exec(item) ?? []
    const weekday = oneOf(WEEKDAYS, code ?? '', reason)
    const nth = number === undefined ? null : Number(number)
    if (nth === 0 || Math.abs(nth ?? 0) > 53) throw new UnreadableRepeat(reason)
    byKey.set(WEEKDAYS.indexOf(weekday) * 1000 + (nth ?? 0), { weekday, nth })
  }
  return [...byKey].sort(([a], [b]) => a - b).map(([, item]) => item)
}

function problemOf(rule: RepeatRule): string | null {
  const { freq, interval, byDay, byMonthDay, byYearDay, byWeekNo, bySetPos } = rule
  const isNumbered = byDay.some(({ nth }) => nth !== null)
  const isSubdaily = freq === 'HOURLY' || freq === 'MINUTELY' || freq === 'SECONDLY'
  const otherLists = [...NUMBER_LISTS.values()].filter(({ field }) => field !== 'bySetPos')
  const hasOtherBy = byDay.length > 0 || otherLists.some(({ field }) => rule[field].length > 0)
  if (rule.count !== null && rule.until !== null) return 'A rule may not have both COUNT and UNTIL.'
  if (isNumbered && freq !== 'MONTHLY' && freq !== 'YEARLY') {
    return 'A numbered weekday needs a monthly or yearly rule.'
  }
  if (isNumbered && byWeekNo.length > 0 && freq === 'YEARLY') {
    return 'A numbered weekday cannot be used with BYWEEKNO.'
  }
  if (byWeekNo.length > 0 && freq !== 'YEARLY') return 'BYWEEKNO needs a yearly rule.'
  if (byYearDay.length > 0 && freq !== 'YEARLY' && !isSubdaily) {
    return 'BYYEARDAY cannot be used with a daily, weekly or monthly rule.'
  }
  if (byMonthDay.length > 0 && freq === 'WEEKLY') {
    return 'BYMONTHDAY cannot be used with a weekly rule.'
  }
  if (bySetPos.length > 0 && !hasOtherBy) return 'BYSETPOS needs another BY part.'
  return isSubdaily && interval > MAX_SUBDAILY_INTERVAL ? 'INTERVAL is too large.' : null
}
