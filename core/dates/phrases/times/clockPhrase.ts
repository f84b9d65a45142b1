import { NOT_DAY_OR_DURATION, NUMBERS, UNTIL } from '../datePatterns'
import { type Groups, wordPattern } from '../wordPattern'

/** A minute of the day. If it isn't exact, it may also be twelve hours later. */
type ClockTime = { minute: number; isExact: boolean }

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

export type ClockPhrase = { first: ClockTime; second: ClockTime | null; needs: Needs }

// Some people mix languages: "Friday um 20 Uhr".
const AT = '(?:(?<at>at|@) ?(?:about |around )?|um )?'
const TO = `(?: ?[-–—] ?| (?<joiner>to|${UNTIL}|bis|and) )`
// These are durations: "Fast for 16h tomorrow", "tomorrow 16h of sleep".
const NOT_DURATION =
  '(?<!\\b(?:an?|every|for|of|within) \\d\\d? ?h)(?! (?:of|left|later|long|more)\\b)'
const HOUR = '(?<hour>1[0-2]|0?[1-9])'
const ANY_HOUR = `(?<hour>1[0-2]|0?[1-9]|${NUMBERS.join('|')})`
const MINUTES_PAST: Record<string, number> = { half: 30, quarter: 15, five: 5, ten: 10, twenty: 20 }

const READINGS: [pattern: RegExp, meaning: (groups: Groups) => ClockPhrase | null][] = [
  [
    wordPattern(`(?:at )?(?:a )?(?<past>${Object.keys(MINUTES_PAST).join('|')}) past ${ANY_HOUR}`),
    ({ past = '', hour }) => roughly(hourOf(hour) * 60 + (MINUTES_PAST[past.toLowerCase()] ?? 0)),
  ],
  [
    wordPattern(`(?:at )?(?:a )?quarter to ${ANY_HOUR}`),
    ({ hour }) => roughly(hourOf(hour) * 60 - 15),
  ],
  [wordPattern(`at half ${ANY_HOUR}`), ({ hour }) => roughly(hourOf(hour) * 60 + 30)],
  [wordPattern(`(?:at )?${ANY_HOUR} ?o['’]?clock`), ({ hour }) => roughly(hourOf(hour) * 60)],
  [
    wordPattern(`at (?<hour>${NUMBERS.join('|')})(?! of\\b)`),
    ({ hour }) => ({ ...roughly(hourOf(hour) * 60), needs: 'no noun' }),
  ],
  [wordPattern('eod|end of day'), () => exactly(17 * 60)],
  [wordPattern(`(?:(?<lead>at|from|between) )?${clock(1)}${TO}${clock(2)}`), range],
  [
    // Excludes "around 5 lakes".
    wordPattern(
      `(?:from|(?<around>around)) ${HOUR}(?! ?[ap]\\.?m|${TO}\\d| [a-z]+s\\b)${NOT_DAY_OR_DURATION}`,
    ),
    ({ around, hour }) => ({
      ...roughly(Number(hour) * 60),
      needs: around ? 'a day next to it' : 'a day in a line that says when',
    }),
  ],
  [wordPattern(`${AT}${clock(1)}`), single],
]

/** Without "at" or "Uhr", "19.30" may also be a price, and "3.50" usually is. */
const READINGS_WITH_DOTTED: typeof READINGS = [
  ...READINGS,
  [
    wordPattern('(?!(?:0?\\d|1[0-2])\\.50)(?<hour1>2[0-3]|[01]?\\d)\\.(?<minute1>[0-5][05])'),
    dotted,
  ],
]

export function readClockAt(
  text: string,
  start: number,
  mayBeDotted: boolean,
): { end: number; clock: ClockPhrase } | null {
  for (const [pattern, meaning] of mayBeDotted ? READINGS_WITH_DOTTED : READINGS) {
    pattern.lastIndex = start
    const match = pattern.exec(text)
    const clock = match && meaning(match.groups ?? {})
    if (clock) return { end: pattern.lastIndex, clock }
  }
  return null
}

/** The pattern for one time. A bare number before "days" or "June" isn't one. */
function clock(n: number): string {
  return `(?:(?<name${n}>noon|midday|midnight)|(?<hour${n}>2[0-3]|[01]?\\d)(?:(?<separator${n}>[:.h])(?<minute${n}>[0-5]\\d))?(?: ?(?<amPm${n}>[ap])(?:m|\\.m\\.?)| ?(?<unit${n}>uhr|h${NOT_DURATION})|(?<=:\\d\\d)|${NOT_DAY_OR_DURATION}))`
}

function hourOf(hour = ''): number {
  return Number(hour) || NUMBERS.indexOf(hour.toLowerCase()) + 1
}

function single(words: Groups): ClockPhrase | null {
  const first = timeOf(words, 1)
  if (!first) return null
  if (words.amPm1) return { first, second: null, needs: 'nothing' }
  if (words.at) {
    return { first, second: null, needs: words.separator1 || words.unit1 ? 'nothing' : 'no noun' }
  }
  if (words.name1) return { first, second: null, needs: 'no noun' }
  return saysHour(words, 1) && !maybeDuration(words, 1)
    ? { first, second: null, needs: 'a day next to it' }
    : null
}

/** "Concert Friday 19.30" */
function dotted(words: Groups): ClockPhrase | null {
  const first = timeOf(words, 1)
  return first && { first, second: null, needs: 'a day next to it' }
}

function range(words: Groups): ClockPhrase | null {
  const first = timeOf(words, 1)
  const second = timeOf(words, 2)
  const isList = /^and$/i.test(words.joiner ?? '') && !/^between$/i.test(words.lead ?? '')
  if (!first || !second || isList || maybeDuration(words, 2)) return null
  if (words.amPm1 || words.amPm2 || words.name2) return { first, second, needs: 'nothing' }
  const isClear = words.lead || words.name1 || saysHour(words, 1) || saysHour(words, 2)
  return { first, second, needs: isClear ? 'a day next to it' : 'a day in a line that says when' }
}

/** Whether the time is more than a bare number: "9:30", "20h", "20.30 Uhr". */
function saysHour(words: Groups, n: 1 | 2): boolean {
  return words[`unit${n}`] !== undefined || /^[:h]$/i.test(words[`separator${n}`] ?? '')
}

/** "Gym tomorrow 2h" and "2-3h" are durations; "tomorrow 20h", "09h" and "20h-2h" are times. */
function maybeDuration(words: Groups, last: 1 | 2): boolean {
  const hours = [words.hour1 ?? '', words[`hour${last}`] ?? '']
  return isWrittenWithH(words, last) && hours.every((hour) => /^(?:[1-9]|1[0-2])$/.test(hour))
}

function isWrittenWithH(words: Groups, n: 1 | 2): boolean {
  return /^h$/i.test(words[`unit${n}`] ?? words[`separator${n}`] ?? '')
}

function timeOf(words: Groups, n: 1 | 2): ClockTime | null {
  const name = words[`name${n}`]?.toLowerCase()
  // "Friday midnight" is the end of Friday.
  if (name) return { minute: name === 'midnight' ? 1440 : 720, isExact: true }
  const hourText = words[`hour${n}`] ?? ''
  const hour = Number(hourText)
  const minute = Number(words[`minute${n}`] ?? 0)
  const amPm = words[`amPm${n}`]?.toLowerCase()
  if (amPm) {
    const isHour = hour >= 1 && hour <= 12
    return isHour
      ? { minute: (hour % 12) * 60 + minute + (amPm === 'p' ? 720 : 0), isExact: true }
      : null
  }
  // "09:30", "13" and "9h" are 24-hour times.
  const isExact = hour === 0 || hour > 12 || /^0/.test(hourText) || isWrittenWithH(words, n)
  return { minute: isExact ? hour * 60 + minute : (hour % 12) * 60 + minute, isExact }
}

function roughly(minute: number): ClockPhrase {
  return { first: { minute: minute % 720, isExact: false }, second: null, needs: 'nothing' }
}

function exactly(minute: number): ClockPhrase {
  return { first: { minute, isExact: true }, second: null, needs: 'nothing' }
}
