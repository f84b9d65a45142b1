import { remainder } from '../../values/remainder'
import { dayNumberOf, mondayOf, parseDayKey, shiftDay, weekdayColumn } from '../dayKeys'
import {
  ARRIVES,
  DAY_NAME,
  MONTH_NAMES,
  NOUN,
  NUMBERS,
  RANGE,
  TODAY,
  TOMORROW,
  TONIGHT,
  WEEKDAY_NAMES,
} from './datePatterns'
import type { DateHabits, NamedDays } from './days/dayReading'
import { readDaysAt } from './days/namedDays'
import { namesForeignDay } from './days/otherLanguages'
import { readClockAt } from './times/clockPhrase'
import type { ClockPhrase, ClockPlace } from './times/clockTime'
import {
  earliestByWords,
  JOURNEY,
  mayBeBeforeNoon,
  mayBeEitherHalf,
  minutesOf,
  PART_OF_DAY,
  type PartOfDay,
  partOfDayNamed,
  USUAL_START,
  wordsAround,
} from './times/usualHours'
import { readZoneAt } from './times/zoneAfterTime'
import { withUntil } from './withUntil'
import { wordPattern } from './wordPattern'

type PossiblePiece = {
  start: number
  end: number
  days?: NamedDays
  part?: PartOfDay
  clock?: ClockPhrase
  /** Where the time begins. */
  clockAt?: number
  zone?: string
  /** The words name a day that isn't known. */
  isUnknownDay?: boolean
}

/** Words that name a day, a time or both: "Friday evening at 7". "Monday to Friday" is two pieces. */
export type Piece = PossiblePiece &
  ({ days: NamedDays; clock?: undefined } | { clock: ClockPhrase })

const FIRST_WORDS = [
  `${WEEKDAY_NAMES}s?|${MONTH_NAMES}`,
  `new|christmas|xmas|${TODAY}|${TONIGHT}|${TOMORROW}|yesterday|day|eod|eom|eow|end|start|beginning`,
  'the|this|next|nxt|last|past|previous|prev|in|within|at|um|from|around|between',
  'an?|half|quarter|couple|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|twenty',
  'first|second|third|fourth|noon|midday|midnight|morn|mornin|morning|afternoon|evening|eve|night|nite|cob',
  `(?:${NUMBERS.join('|')})ish`,
].join('|')
const FIRST_WORDS_IN_LINE =
  'mwf|m|tu|tth|t|am|pm|about|btw|btwn|week|wk|fortnight|weekend|wkend|month|every|everyday|each|evry|evrey|daily|nightly|weekly|fortnightly|monthly|quarterly|yearly|annually|once|weekdays?|weekends?|alternate|mons|fris|sats|suns|nye|boxing|easter|thanksgiving|mothers?|fathers?|bank|payday|pancake|diwali|eid|hanukkah|during|early|late|mid|middle|sometime|some|by|before|b4|after'
// Where a part of a phrase can begin. After a slash, only if a weekday precedes the slash, as in "Mon/Wed/Fri". After a
// number and a hyphen, only if a month or weekday follows, as in "Dec 30-Jan 2".
const wordStart = (words: string) =>
  new RegExp(
    `(?<![a-z\\d@#$€£+\\\\.]|(?<!\\b${WEEKDAY_NAMES})/|\\d[–,:-](?!(?:${MONTH_NAMES}|${WEEKDAY_NAMES})(?![a-z])))(?:\\d|@|(?:${words})(?![a-z]))`,
    'gi',
  )
const WORD_START = wordStart(FIRST_WORDS)
const WORD_START_IN_LINE = wordStart(`${FIRST_WORDS}|${FIRST_WORDS_IN_LINE}`)
const PART = wordPattern(`(?:in the |at )?(?:${PART_OF_DAY}|(?<half>[ap]\\.?m))`)
/** "7.30" is a time in "doctor 7.30 tomorrow", but not next to an amount or another such number. */
const DOTTED = /(?<![\d.])\d\d?\.\d\d(?![\d.])/g
const APPOINTMENT =
  /\b(?:meet|meeting|call|closes?|shuts?|opens?|starts?|ends?|leaves?|by|before|b4|from|till?|until|app(?:ointmen)?t|lesson|class|kick ?off|pick ?up|drop|collect|gym|run|yoga|shift)\b/i
const EVENING = 18 * 60
const OVERNIGHT = /\b(?:shift|sleepover|overnight)\b/i
const LATE_EVENING = /\b(?:(?:9|1[01])(?::\d\d)? ?pm|2[1-3]:\d\d)\b/i
const EVENT_NAMED_BY_TIME = wordPattern(`midnight(?= (?!(?:${DAY_NAME}|${MONTH_NAMES})\\b)${NOUN})`)
const AMOUNT =
  /[£$€]|\b(?:buy|pay|paid|price|costs?|owe[ds]?|lend|lent|transfer|each|tip|fee|bill|refund|total|budget|worth)\b/i

// What may connect two parts of a phrase: "Friday, at 3", "10:00 on Friday", "Friday · 3pm".
const JOIN =
  /^(?:[^\S\n\r]{1,2}|[^\S\n\r]?[,·–-][^\S\n\r]?)(?:(?:on|by|from|around|about|after|before) )?$/i
const MAX_JOIN_LENGTH = 10
const DAY_GAP = /^,?[^\S\n\r]{1,3}$/

export type LineContext = DateHabits & { today: string }

export function piecesOf(line: string, habits: LineContext): Piece[] {
  const context = { ...habits, dayFirst: readsDayFirst(line) ?? habits.dayFirst }
  const pieces = findPieces(line, context)
  const times = pieces.filter(({ clock }) => clock)
  const isToday = pieces.every(({ days }) => !days || days.first === habits.today)
  const saysPart = pieces.some((piece) => partOfDay(piece))
  // In "doors 7, band 8:30pm", one time explains the other.
  if (isToday || saysPart || !times.every((time) => isUnclear(line, time))) return pieces
  if (times.length === 0) return pieces
  // Only the person knows whether "Friday 7:30" is in the morning, so read the line as if it had no time.
  return findPieces(line, context, new Set(times.map(({ clockAt }) => clockAt)))
}

function isUnclear(line: string, piece: Piece): boolean {
  const { start, end, clock } = piece
  if (!clock) return false
  const earliest = earliestByWords(line, start, end)
  return earliest === null
    ? mayBeEitherHalf(clock, wordsAround(line, start, end))
    : mayBeBeforeNoon(clock, earliest)
}

/** Leaves out the times that begin at the offsets in `unclear`. */
function findPieces(
  line: string,
  context: LineContext,
  unclear: ReadonlySet<number | undefined> = new Set(),
): Piece[] {
  const pieces: PossiblePiece[] = []
  let end = 0
  const starts = context.saysWhen ? WORD_START_IN_LINE : WORD_START
  const subject = subjectOf(line, context)
  for (const { index } of line.matchAll(starts)) {
    if (index < end) continue
    const last = pieces.at(-1)
    const found = readPieceAt({ line, subject, context, last }, index)
    if (!found || (found.clock?.needs === 'a day in a line that says when' && !context.saysWhen))
      continue
    end = found.end
    if (unclear.has(index)) continue
    const piece = { ...found, start: index, ...(found.clock && { clockAt: index }) }
    // "Concert on Friday, rehearsal the day before at 6"
    if (last?.isUnknownDay && !piece.days && isNextTo(line, last, piece)) continue
    // In "every Thursday until 26 July 16:15", the time is on every Thursday.
    const isLastDay = pieces.some(({ days }) => days?.repeat) && last && withUntil(line, last)
    const endOfDate = last && endWithWeekday(line, last, piece)
    const dayInWeek = last && dayInNextWeek(line, last, piece)
    if (endOfDate) last.end = endOfDate
    else if (dayInWeek) Object.assign(last, { end, days: dayInWeek })
    else if (last && !isLastDay && belongTogether(line, last, piece))
      Object.assign(last, piece, { start: last.start })
    else pieces.push(piece)
  }
  if (!pieces.some(({ days }) => days) && namesUnknownDay(line, pieces, context)) return []
  const found = pieces.filter((piece): piece is Piece => Boolean(piece.days || piece.clock))
  return subject.mayEndNextDay
    ? found.map((piece, n) => inMorningAfter(line, piece, found[n - 1]))
    : found
}

/**
 * In "night train Thu 22:10, arrives Fri 6:05", the second time is in the morning. In "train Thu 19:00, dinner Fri 7:30",
 * it isn't.
 */
function inMorningAfter(line: string, piece: Piece, start: Piece | undefined): Piece {
  const { days, clock } = piece
  if (!start?.days || !start.clock || !days || !clock || partOfDay(piece)) return piece
  const between = line.slice(start.end, piece.start)
  if (!RANGE.test(between) && !ARRIVES.test(between)) return piece
  const isNextDay = remainder(dayNumberOf(days.first) - dayNumberOf(start.days.first), 7) === 1
  const earliest = earliestByWords(line, start.start, start.end) ?? USUAL_START
  const isOvernight = isNextDay && minutesOf(start.clock, earliest)[0] >= EVENING
  // Without am or pm, "12:15" is stored as 0:15.
  if (!isOvernight || clock.first.isExact || clock.first.minute < 60) return piece
  return { ...piece, clock: { ...clock, first: { ...clock.first, isExact: true } } }
}

/** "Lunch on the first Monday at 1" isn't today, nor is "Zahnarzt morgen um 9". */
function namesUnknownDay(
  line: string,
  pieces: readonly PossiblePiece[],
  { locale }: LineContext,
): boolean {
  if (pieces.some(({ isUnknownDay }) => isUnknownDay)) return true
  const hasTime = pieces.some(({ clock }) => clock)
  return hasTime && (UNREAD_DAY.test(line) || namesForeignDay(line, locale))
}

/**
 * "Brownies 5.45 mondays term time", "half day 23rd finish 1pm", "17 - Film night (6pm)" below the name of a month, but not
 * "18th birthday 7pm"
 */
const UNREAD_DAY = new RegExp(
  `^\\d\\d?(?:-\\d\\d?)? [-–] [a-z]|\\b(?:${WEEKDAY_NAMES}s(?! for [a-z])|(?:3[01]|[12]\\d)(?:st|nd|rd|th)(?! (?:floor|street|avenue|b(?:irth)?day|anniversary|party)))\\b`,
  'i',
)

/** If one date in a line is unambiguous, the others use the same order of day and month. */
function readsDayFirst(line: string): boolean | undefined {
  for (const [, a, , b] of line.matchAll(NUMBERED_DATE)) {
    if (Number(a) > 12 !== Number(b) > 12) return Number(a) > 12
  }
}

const NUMBERED_DATE = /(?<![\d/.-])([0-3]?\d)([/-])([0-3]?\d)\2(?:20)?\d\d(?![\d/-])/g

/** What the whole line is about. It decides what its numbers can mean. */
type Subject = {
  isJourney: boolean
  mayEndNextDay: boolean
  hasAmount: boolean
  isAppointment: boolean
  isLateEvening: boolean
  /** Where the line's only number with a dot is, such as "7.30". */
  dottedAt: number | null
}

function subjectOf(line: string, { saysWhen = false }: LineContext): Subject {
  const hasAmount = saysWhen && AMOUNT.test(line)
  const isJourney = JOURNEY.test(line)
  const [dotted, another] = saysWhen && !hasAmount ? line.matchAll(DOTTED) : []
  return {
    isJourney,
    mayEndNextDay: isJourney || OVERNIGHT.test(line),
    hasAmount,
    isAppointment: isJourney || APPOINTMENT.test(line),
    isLateEvening: LATE_EVENING.test(line),
    dottedAt: dotted && !another ? dotted.index : null,
  }
}

type PlaceInLine = {
  line: string
  subject: Subject
  context: LineContext
  last: PossiblePiece | undefined
}

function readPieceAt(place: PlaceInLine, start: number): Omit<PossiblePiece, 'start'> | null {
  const { line: text, subject, context } = place
  const found = readDaysAt(text, start, context.today, context)
  if (found?.days) return { end: found.end, days: found.days }
  if (found) return { end: found.end, isUnknownDay: found.isUnknown }
  // "Midnight mass 11pm"
  EVENT_NAMED_BY_TIME.lastIndex = start
  if (subject.isLateEvening && EVENT_NAMED_BY_TIME.test(text)) return null
  const time = readClockAt(text, start, clockPlaceAt(place, start))
  if (time) {
    const { end, clock } = time
    const named = readZoneAt(text, end)
    if (!named) return { end, ...(clock && { clock }) }
    // Tickets have local times, so in "flight 7:00-10:20 CET", only the arrival is in that zone.
    const zone = clock?.second && subject.isJourney ? null : named.zone
    return { end: named.end, ...(clock && zone && { clock, zone }) }
  }
  PART.lastIndex = start
  const { part, half } = PART.exec(text)?.groups ?? {}
  const word = part ?? half
  return word ? { end: PART.lastIndex, part: partOfDayNamed(word) } : null
}

/** The longest words before a time, as in "from around 7.30". */
const MAX_WORDS_BEFORE_TIME = 20

function clockPlaceAt({ line, subject, context, last }: PlaceInLine, start: number): ClockPlace {
  const { saysWhen = false } = context
  const { mayEndNextDay, hasAmount, isAppointment, dottedAt } = subject
  const isAfterDay =
    last?.days !== undefined && !last.clock && DAY_GAP.test(line.slice(last.end, start))
  const isBeforeDotted =
    dottedAt !== null && start <= dottedAt && dottedAt <= start + MAX_WORDS_BEFORE_TIME
  const hasCue = isBeforeDotted && (isAppointment || earliestByWords(line, start, start) !== null)
  const mayBeDotted = isAfterDay || dottedAt !== null
  return { saysWhen, isAfterDay, hasAmount, hasCue, mayBeDotted, mayEndNextDay }
}

function isNextTo(text: string, a: PossiblePiece, b: PossiblePiece): boolean {
  return b.start - a.end <= MAX_JOIN_LENGTH && JOIN.test(text.slice(a.end, b.start))
}

function belongTogether(text: string, a: PossiblePiece, b: PossiblePiece): boolean {
  if (!(b.days || b.clock || b.part)) return false
  // "Every Monday" stays in the name of an event, but "6pm" doesn't.
  if ((a.days?.repeat && b.clock) || (b.days?.repeat && a.clock)) return false
  // In "movie night Friday", "night" doesn't belong to the date.
  const hasDayOrTime = a.days !== undefined || a.clock !== undefined
  const isMoment = [a, b].some(({ days }) => days?.minutesFromNow !== undefined)
  if (isDateOfWeekday(text, a, b)) return true
  const saysTwice = (a.days && b.days) || (a.clock && b.clock) || (partOfDay(a) && partOfDay(b))
  return hasDayOrTime && !isMoment && !saysTwice && isNextTo(text, a, b)
}

/** "Friday - 10 July" is one day. */
function isDateOfWeekday(text: string, a: PossiblePiece, b: PossiblePiece): boolean {
  return !a.clock && isDateAndWeekday(b, a) && isOneDay(text, a, b)
}

/** The end of "10 July, Friday" and "10 July (Fri)". Null if the weekday doesn't belong to the date. */
function endWithWeekday(text: string, date: PossiblePiece, weekday: PossiblePiece): number | null {
  if (!isDateAndWeekday(date, weekday)) return null
  const isInBrackets =
    /^ ?\($/.test(text.slice(date.end, weekday.start)) && text[weekday.end] === ')'
  if (isInBrackets) return weekday.end + 1
  return isOneDay(text, date, weekday) ? weekday.end : null
}

/** The day of "Tuesday 3pm next week" and "Tuesday 3pm from next week". */
function dayInNextWeek(text: string, { end, days }: PossiblePiece, week: PossiblePiece) {
  if (!days?.isWeekday || days.repeat || !week.days) return null
  if (!/^ (?:(?:from|of) )?ne?xt w(?:ee)?k$/i.test(text.slice(end, week.end))) return null
  const day = shiftDay(mondayOf(week.days.first), weekdayColumn(parseDayKey(days.first)))
  return { ...days, first: day, last: day }
}

function isDateAndWeekday(
  { days: date }: PossiblePiece,
  { days: weekday }: PossiblePiece,
): boolean {
  if (!date || date.isWeekday || date.repeat) return false
  return weekday?.isWeekday === true && !weekday.repeat
}

function isOneDay(text: string, a: PossiblePiece, b: PossiblePiece): boolean {
  const days = dayNumberOf(b.days?.first ?? '') - dayNumberOf(a.days?.first ?? '')
  return days % 7 === 0 && /^(?:[,:]| ?[·–-])? $/.test(text.slice(a.end, b.start))
}

export function partOfDay({ part, days }: PossiblePiece): PartOfDay | undefined {
  return part ?? days?.part
}
