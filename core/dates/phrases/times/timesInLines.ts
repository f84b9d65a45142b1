import { DAY_NAME, MONTH_NAMES, NOT_DAY_OR_DURATION, NOUN } from '../datePatterns'
import type { Groups } from '../wordPattern'
import {
  ANY_HOUR,
  type ClockPhrase,
  type ClockReading,
  clockNextToDay,
  exactly,
  HOUR,
  NO_AMOUNT,
} from './clockTime'
import { NUMBERED } from './timesInWords'
import { ZONE_LETTERS } from './zoneAfterTime'

/** A number after these words isn't an hour: "buy 6 tomorrow", "chapter 5 tomorrow". */
export const COUNTING = [
  'buy|get|order|pay|transfer|bring|make|need|take|pack|print|invite|book|send|sell|read|do',
  NUMBERED,
  'for|of|and|to|with|under|over|in|is|today|tonight|tonite',
].join('|')

/**
 * A day after the number. In "taxi 4 Thursday 5.45am", "test 1 Mon Jan 18 10am" and "chem 3 every Tuesday 10-12",
 * another time follows.
 */
const DAY_NEXT = `(?= (?:${DAY_NAME}(?!(?:,? (?:${MONTH_NAMES})\\.? \\d\\d?(?:st|nd|rd|th)?,?(?! 20\\d\\d))? (?:at )?\\d)|(?:every|each|daily)(?!(?: [a-z]+){0,4} \\d\\d?(?:[:–-]\\d| ?[ap]m))|${ZONE_LETTERS})\\b)`

/** Not "party fri 4 emma" and "leaving 4 london", where the numbers stand for words. */
const NO_WORD = `(?![24] (?!${DAY_NAME}\\b)${NOUN})`

const HOUR_IN_PART =
  '(?<hour>(?:1[0-2]|[5-9])(?= (?:in the (?:morning|evening)|at night)\\b)|[1-6](?= in the afternoon\\b))'

const MILITARY = '(?!20[0-4]\\d)(?<hour>[01]\\d|2[0-3])(?<minutes>[0-5][05])'

/** Numbers that are hours in a line that says when, but not in other texts. */
export const TIMES_IN_LINES: ClockReading[] = [
  [`half ${ANY_HOUR}${NO_AMOUNT}`, (words) => clockNextToDay({ ...words, minutes: '30' })],
  // "By 5", "before 10 tomorrow"
  [
    `(?:by|before|b4|after) ${HOUR}(?! ?[ap]\\.?m| ?[-–—] ?\\d| to \\d| (?!${DAY_NAME}\\b)${NOUN})${NOT_DAY_OR_DURATION}`,
    clockNextToDay,
  ],
  // "Gig Friday, doors 7"
  [
    `(?<=\\b(?:doors|starts?|starting|kick ?off|ko|opens|leave|leaving|arrive) )${NO_WORD}${HOUR}${NO_AMOUNT}${NOT_DAY_OR_DURATION}`,
    clockNextToDay,
  ],
  [`(?<!\\b(?:${NUMBERED}) )${HOUR}(?= (?:sharp|prompt|onwards?|on the dot))`, clockNextToDay],
  // "Vet 2 in the afternoon", but not "pills, 2 in the morning"
  [`(?<!\\b(?:${COUNTING}) )${HOUR_IN_PART}`, clockNextToDay],
  // "1130 call tomorrow"
  [
    `^${MILITARY}${NO_AMOUNT}`,
    (words) => ({ ...military(words), needs: 'a day in a line that says when' }),
  ],
  [`${HOUR} (?<minutes>[0-5][05])${DAY_NEXT}`, clockNextToDay],
  // "Call 930 tomorrow"
  [
    `(?<=[a-z] )(?<!\\b(?:${COUNTING}) )(?<hour>0?[1-9]|1\\d|2[0-3])(?<minutes>[1-5][05])${DAY_NEXT}`,
    (words, { hasAmount }) => (hasAmount ? null : clockNextToDay(words)),
  ],
  // "Gym 6 tomorrow". In "kit 4 Monday" and "moved 2 Friday", the numbers stand for words.
  [`(?<=[a-z] )(?<!\\b(?:${COUNTING}) )(?![24] )${HOUR}${DAY_NEXT}`, clockNextToDay],
]

/** Numbers that are hours directly after a day, in a line that says when. */
export const TIMES_AFTER_DAYS: ClockReading[] = [
  // "Tomorrow 1430", "Monday 930", "tomorrow 7 15"
  [`${MILITARY}(?: ?h(?:rs|ours)?)?`, military],
  [`(?<hour>[1-9])(?<minutes>[0-5][05])${NO_AMOUNT}`, clockNextToDay],
  [`${HOUR} (?<minutes>[0-5][05])${NO_AMOUNT}${NOT_DAY_OR_DURATION}`, clockNextToDay],
  // "Friday 8", but not "tonight 4 friends"
  [
    `(?<!ni(?:ght|te) (?=[1-4]\\b))${NO_WORD}${ANY_HOUR}${NO_AMOUNT}${NOT_DAY_OR_DURATION}(?! ?(?:%|[-–—/] ?\\d))`,
    clockNextToDay,
  ],
]

function military({ hour, minutes }: Groups): ClockPhrase {
  return { ...exactly(Number(hour) * 60 + Number(minutes)), needs: 'a day next to it' }
}
