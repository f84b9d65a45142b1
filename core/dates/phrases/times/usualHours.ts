import { MINUTES_PER_DAY } from '../../dayMinutes'
import { NOUN } from '../datePatterns'
import type { ClockPhrase } from './clockTime'

export type PartOfDay = 'morning' | 'afternoon' | 'evening' | 'night'

export const PART_OF_DAY =
  "(?<part>morn(?:ing?)?|afternoon|evening|(?<!(?:year|years|year['’]s|xmas|christmas) )eve|night|nite)"

export function partOfDayNamed(word: string): PartOfDay {
  const name = word.toLowerCase().replace('.', '')
  if (name === 'eve') return 'evening'
  if (name === 'pm') return 'afternoon'
  if (name === 'am' || name.startsWith('morn')) return 'morning'
  return name === 'nite' ? 'night' : (name as PartOfDay)
}

const HALF_DAY = 720

/** On days other than today, a time without am or pm is usually 8am or later: "at 7" is 7pm. */
export const USUAL_START = 8 * 60

const EARLIEST_HOUR_BY_PART: Record<PartOfDay, number> = {
  morning: 0,
  afternoon: 12,
  evening: 12,
  night: 17,
}

type Cues = [earliestHour: number, words: string][]

// Words that hint at the time of day, each with the earliest hour that a time next to them can mean.
const CUES: Cues = [
  [
    EARLIEST_HOUR_BY_PART.night,
    '(?:over)?night(?:ly)?|dj|red-?eye|nite|tonight|tonite|2night|2nite|to bed|(?:bed|sleep) (?:at|by)|fireworks',
  ],
  [
    EARLIEST_HOUR_BY_PART.evening,
    'afternoon|evening|(?:after|home from) (?:work|school(?! (?:run|drop)))' +
      `|(?:leave|finish) (?:work|school)(?! ${NOUN})`,
  ],
  [
    12,
    '(?:train|bus|lift|taxi|cab) home|dinner|meal(?! prep)|supper|drinks|party|trivia|tv|telly|theatre|theater|opera|takeaway|band|choir|(?:scouts|cubs|brownies)(?! (?:trip|camp))|poker|bingo|karaoke|clubbing|salsa|ceilidh|snooker|beers?|wine|prom|disco|cocktails|curry|restaurant|comedy|babysit(?:ter|ting)?|pta|table|book ?club|bedtime|late shift|lates|movie|film|cinema|show|concert|gig|pub',
  ],
  // Some are at school in the morning, others in the pub: "quiz Friday 11:15", "quiz Friday 8".
  [10, 'quiz'],
  [EARLIEST_HOUR_BY_PART.morning, 'morning'],
]
/** Usually in the morning, but not right after another cue: "evening race", "party at the nursery". */
const MORNING_CUES: Cues = [
  [
    5,
    "breakfast(?! club)|early shift|earlies|alarm|wake|(?:^|(?:be|am|i['’]?m|is|are|get|got) )up (?:at|by)|get up|before (?:school|work)|dawn|sunrise",
  ],
  [
    7,
    'brunch|exam|test|gp|doctors?|docs|dentist|coffee|standup|school (?:run|drop|bus)|drop (?:the )?kids|mot|nursery|breakfast club|cleaner|plumber|electrician|builders?|engineer|mechanic|assembly|blood test|golf|tee off|warm ?up|park ?run|race|hike|cycling|bike ride',
  ],
  [8, 'lecture|seminar|tutorial'],
]
const groupsOf = (cues: Cues) => cues.map(([, words]) => `(${words})`).join('|')
const AFTER_CUE = `(?::?(?: at)?(?: (?:the|\\w+['’]s))? (?:${MORNING_CUES.map(([, words]) => words).join('|')})\\b)*`
const CUE = new RegExp(
  `\\b(?:(?:${groupsOf(CUES)})${AFTER_CUE}|${groupsOf(MORNING_CUES)})\\b`,
  'gi',
)
/** How many characters before and after a time are searched for words such as "breakfast". */
const MAX_CUE_DISTANCE = 80

/** Start and end in minutes of the day. They continue past 1440 after midnight. */
export type Minutes = [start: number, end: number | null]

/** The minutes of a time or range. If it could be morning or evening, it begins within 12 hours after `earliest`. */
export function minutesOf({ first, second }: ClockPhrase, earliest: number): Minutes {
  const start = startOf({ first, second }, earliest)
  if (!second) return [start, null]
  const shortest = minutesUntil(second.minute, start, second.isExact ? MINUTES_PER_DAY : HALF_DAY)
  const isTooShort = second.isNextDay && start + shortest < MINUTES_PER_DAY
  const length = shortest + (isTooShort ? MINUTES_PER_DAY : 0)
  const mayBeMorning = !first.isExact && !second.isExact && start >= HALF_DAY
  const from = mayBeMorning && isUnusuallyLate(start, length, earliest) ? start - HALF_DAY : start
  return [from, from + length]
}

/** "Delivery 7-1" and "kids' party 11-1" are in the morning, but "party 10-2" is at night. */
function isUnusuallyLate(start: number, length: number, earliest: number): boolean {
  const isAtNight = start + length > MINUTES_PER_DAY || start >= 22 * 60
  return isAtNight && (earliest <= USUAL_START || (earliest === HALF_DAY && length <= 120))
}

function startOf(
  { first, second }: Pick<ClockPhrase, 'first' | 'second'>,
  earliest: number,
): number {
  if (first.isExact) return first.minute
  // "11-1pm" begins in the morning, "2-4pm" doesn't.
  if (second?.isExact) {
    const isAfternoon = minutesUntil(second.minute, first.minute, MINUTES_PER_DAY) > HALF_DAY
    return first.minute + (isAfternoon ? HALF_DAY : 0)
  }
  return earliest + ((first.minute - earliest + 2 * MINUTES_PER_DAY) % HALF_DAY)
}

/** How many minutes pass from `start` until `end`, on a clock that starts again every `cycle` minutes. */
function minutesUntil(end: number, start: number, cycle: number): number {
  return (end - start + 2 * MINUTES_PER_DAY) % cycle || cycle
}

/** Journeys may begin before dawn. "Pick up Ana from the train" is about the end of one. */
export const JOURNEY =
  /(?<!\bfrom (?:the )?)\b(?:fl(?:igh)?t|fly|plane|airport|land(?:s|ing)?|train|station|eurostar|ferry|bus|coach|taxi|cab|uber|set off)\b/i
const EARLIEST_JOURNEY = 4 * 60

/**
 * Whether only the person knows if a time is in the morning or evening. "Friday 6" is usually in the evening, and "Friday
 * 9" in the morning. But "Friday 7:30" may be a train or a dinner, and "taxi Friday 4:30" may be for an early flight.
 */
export function mayBeEitherHalf({ first, second }: ClockPhrase, around: string): boolean {
  const minute = first.minute % HALF_DAY
  const isEarly = minute <= 6 * 60 && !(minute >= EARLIEST_JOURNEY && JOURNEY.test(around))
  if (first.isExact || isEarly || minute >= 9 * 60) return false
  // "Delivery 7-11" may be at either time, but "delivery 7-1" ends in the afternoon.
  return !second || (!second.isExact && second.minute % HALF_DAY > minute)
}

/** Whether a time next to a word such as "party" may still be in the morning: "party Saturday 11", "cinema 11:10". */
export function mayBeBeforeNoon({ first, second }: ClockPhrase, earliest: number | null): boolean {
  return earliest === HALF_DAY && !first.isExact && !second && first.minute >= 10 * 60
}

/** Whether people may mean the time before breakfast when they write it in the evening. */
export function mayBeEarly({ first, second }: ClockPhrase): boolean {
  const minute = first.minute % HALF_DAY
  return !first.isExact && !second && minute >= EARLIEST_JOURNEY && minute < USUAL_START
}

const NIGHT_JOURNEY =
  /\b(?:(?:over)?night|late|sleeper) (?:bus|coach|train|flight|ferry|boat)\b|\bred-?eye\b/i

/** Whether the time in "night bus to Porto 1:15" is that of a journey. */
export function isNightJourney(text: string, start: number, end: number): boolean {
  return NIGHT_JOURNEY.test(wordsAround(text, start, end))
}

/** The part of a text in which words such as "train" say something about a time. */
export function wordsAround(text: string, start: number, end: number): string {
  return text.slice(Math.max(0, start - MAX_CUE_DISTANCE), end + MAX_CUE_DISTANCE)
}

export function earliestByPart(part: PartOfDay): number {
  return EARLIEST_HOUR_BY_PART[part] * 60
}

/** The earliest minute a time can mean if a word such as "breakfast" is near. Otherwise null. */
export function earliestByWords(text: string, start: number, end: number): number | null {
  const before = /.*$/.exec(text.slice(Math.max(0, start - MAX_CUE_DISTANCE), start))?.[0] ?? ''
  const after = /^.*/.exec(text.slice(end, end + MAX_CUE_DISTANCE))?.[0] ?? ''
  let nearest = Number.POSITIVE_INFINITY
  let hour: number | null = null
  for (const match of `${before}${text.slice(start, end)}${after}`.matchAll(CUE)) {
    const cueStart = start - before.length + match.index
    const distance = Math.max(start - cueStart - match[0].length, cueStart - end, 0)
    if (distance >= nearest) continue
    nearest = distance
    const cue = match.slice(1).findIndex((word) => word !== undefined)
    hour = [...CUES, ...MORNING_CUES][cue]?.[0] ?? null
  }
  return hour === null ? null : hour * 60
}
