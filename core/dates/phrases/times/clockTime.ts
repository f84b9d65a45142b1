import { MINUTES_PER_DAY } from '../../dayMinutes'
import { NUMBERS } from '../datePatterns'
import type { Groups } from '../wordPattern'

/** A minute of the day. If it isn't exact, it may also be twelve hours later. */
export type ClockTime = { minute: number; isExact: boolean }

/** What a phrase needs around it to be read as a time. */
type Needs =
  /** "7pm" */
  | 'nothing'
  /** "at 7" is a time, but not in "at 7 houses". */
  | 'no noun'
  /** "10:30" and "20h" are times next to a day, or where a time is expected, as in a date field. */
  | 'a day next to it'
  /** "10-2" is a time only where one is expected, and only if the day is known. */
  | 'a day in a line that says when'

export type ClockPhrase = { first: ClockTime; second: ClockEnd | null; needs: Needs }

/** `isNextDay` if the phrase says so, as in "13:30 to 16:45 next day". */
type ClockEnd = ClockTime & { isNextDay?: boolean }

/** Where a time is looked for. More numbers are times next to a day, and in a line that says when. */
export type ClockPlace = {
  saysWhen: boolean
  isAfterDay: boolean
  /** "7.30" may be a time here. */
  mayBeDotted: boolean
  /** The text has an amount of money, so "12.50" is one as well. */
  hasAmount: boolean
  /** The text says what happens at the time: "alarm 6.15". */
  hasCue: boolean
  /** The text is about something that often ends on the next day, such as a flight or a night shift. */
  mayEndNextDay: boolean
}

/** A pattern and the function that turns its match into a time. It returns null if the words aren't one after all. */
export type ClockReading = [
  pattern: string,
  meaning: (groups: Groups, place: ClockPlace) => ClockPhrase | null,
]

export const HOUR_NAME = NUMBERS.join('|')
export const HOUR = '(?<hour>1[0-2]|0?[1-9])'
export const ANY_HOUR = `(?<hour>1[0-2]|0?[1-9]|${HOUR_NAME})`
export const AM_PM = '(?: ?(?<amPm>[ap])(?:m|\\.m\\.?))'

/** Most words that end in "s" make a number an amount: "fri 6 eggs". These don't: "fri 6 drinks". */
const NO_PLURALS =
  'tues|weds|thurs|doors|onwards|class|drinks|tennis|pilates|sports|darts|cards|dentists?|doctors|docs|mums|moms|dads|nans|grans'
export const NO_AMOUNT = `(?! (?!(?:${NO_PLURALS}|was|this)\\b)[a-z]{2,}s\\b| (?:${HOUR_NAME}|of|\\d))`

/** The time for the groups `hour`, `minutes` and `amPm`. */
export function clockOf(
  { hour, minutes, amPm }: Groups,
  { minutesLater = Number(minutes ?? 0), needs = 'nothing' as Needs } = {},
): ClockPhrase {
  const minute = (hourNamed(hour) % 12) * 60 + minutesLater + MINUTES_PER_DAY
  if (!amPm) return { first: { minute: minute % 720, isExact: false }, second: null, needs }
  const halfDay = amPm.toLowerCase() === 'p' ? 720 : 0
  return { ...exactly((minute + halfDay) % MINUTES_PER_DAY), needs }
}

export function clockNextToDay(words: Groups): ClockPhrase {
  return clockOf(words, { needs: 'a day next to it' })
}

export function exactly(minute: number): ClockPhrase {
  return { first: { minute, isExact: true }, second: null, needs: 'nothing' }
}

function hourNamed(hour = ''): number {
  return Number(hour) || NUMBERS.indexOf(hour.toLowerCase()) + 1
}
