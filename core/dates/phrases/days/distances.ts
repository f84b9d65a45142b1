import { monthKeyOfDay, shiftDay, shiftMonth } from '../../dayKeys'
import { NUMBERS } from '../datePatterns'
import type { Groups } from '../wordPattern'

type Distance = { unit: 'minute' | 'day' | 'month'; count: number }

const UNITS: [name: RegExp, unit: Distance['unit'], count: number][] = [
  [/^mi/i, 'minute', 1],
  [/^h/i, 'minute', 60],
  [/^d/i, 'day', 1],
  [/^w/i, 'day', 7],
  [/^f/i, 'day', 14],
  [/^m(?:o|t)/i, 'month', 1],
  [/^y/i, 'month', 12],
]

const HOURS = 'hours?|hrs?|h'
const DAYS = 'days?'
const WEEKS = 'weeks?|wks?'
const YEARS = 'years?|yrs?'

/** The smaller second part of a distance: "1h 30m", "2 days and 3 hours", "1 week and 2 days". */
const REST = [
  `(?<=${HOURS}),?(?: and)?(?: ?(?<minutes>[1-5]?\\d) ?m(?:in(?:ute)?s?)?| ?(?<glued>[0-5]\\d)(?! ?[a-z\\d]))`,
  `(?<=${DAYS}),?(?: and)? (?<hours>1?\\d|2[0-3]|an?|${NUMBERS.join('|')}) ?(?:${HOURS})`,
  `(?<=${WEEKS}),?(?: and)? (?<days>[1-6]) days?`,
  `(?<=${YEARS}),?(?: and)? (?<months>\\d\\d?) months?`,
].join('|')

export const DISTANCE = `(?<amount>\\d{1,3}(?:\\.\\d)?|half an?|an?(?: couple(?: of)?| few)?|couple of|${NUMBERS.join('|')}) ?(?<unit>min(?:ute)?s?|${HOURS}|${DAYS}|${WEEKS}|fortnights?|months?|${YEARS})(?:(?<half> and a half)|${REST})?`

export function distanceOf(words: Groups): Distance | null {
  const { amount = '', unit: unitName = '', half } = words
  const [, unit, size] = UNITS.find(([name]) => name.test(unitName)) ?? []
  if (!unit || !size) return null
  const { minutes = words.glued, hours, days, months } = words
  const rest = Number(minutes ?? days ?? months ?? 0)
  if (hours) {
    const allHours = amountOf(amount.toLowerCase()) * 24 + amountOf(hours.toLowerCase())
    return { unit: 'minute', count: Math.round(allHours * 60) }
  }
  const count = (amountOf(amount.toLowerCase()) + (half ? 0.5 : 0)) * size + rest
  return unit === 'minute' || Number.isInteger(count) ? { unit, count: Math.round(count) } : null
}

/** Adding a month gives the same date in the next month, or the last day of a shorter one. */
export function shiftBy(day: string, { unit, count }: Distance, sign = 1): string {
  if (unit === 'day') return shiftDay(day, sign * count)
  const month = shiftMonth(monthKeyOfDay(day), sign * count)
  const sameDate = `${month}-${day.slice(8)}`
  const lastDay = lastDayOfMonth(month)
  return sameDate < lastDay ? sameDate : lastDay
}

export function lastDayOfMonth(month: string): string {
  return shiftDay(`${shiftMonth(month, 1)}-01`, -1)
}

function amountOf(amount: string): number {
  if (/^\d/.test(amount)) return Number(amount)
  if (amount.startsWith('half')) return 0.5
  if (amount.includes('couple')) return 2
  return amount.includes('few') ? 3 : Math.max(NUMBERS.indexOf(amount), 0) + 1
}
