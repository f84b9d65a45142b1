import { MONTH_NAMES, TOMORROW, WEEKDAY_NAMES } from './datePatterns'
import type { DateHabits, NamedDays } from './days/dayReading'
import { readDaysAt } from './days/namedDays'
import { type ClockPhrase, readClockAt } from './times/clockPhrase'
import type { PartOfDay } from './times/usualHours'
import { readZoneAt } from './times/zoneAfterTime'
import { wordPattern } from './wordPattern'

type PossiblePiece = {
  start: number
  end: number
  days?: NamedDays
  part?: PartOfDay
  clock?: ClockPhrase
  zone?: string
}

/** Words that name a day, a time or both: "Friday evening at 7". "Monday to Friday" is two pieces. */
export type Piece = PossiblePiece &
  ({ days: NamedDays; clock?: undefined } | { clock: ClockPhrase })

const FIRST_WORDS = [
  `${WEEKDAY_NAMES}s?|${MONTH_NAMES}`,
  `new|christmas|xmas|today|tonight|tonite|${TOMORROW}|yesterday|day|eod|eom|end|start|beginning`,
  'the|this|next|last|past|previous|prev|in|within|at|um|from|around|between',
  'an?|half|quarter|couple|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|twenty',
  'first|second|third|fourth|noon|midday|midnight|morning|afternoon|evening|night',
].join('|')
// Where a part of a phrase can begin. After a slash, only if a weekday precedes the slash, as in "Mon/Wed/Fri". After a
// number and a hyphen, only if a month or weekday follows, as in "Dec 30-Jan 2".
const WORD_START = new RegExp(
  `(?<![a-z\\d@#$€£+\\\\.]|(?<!\\b${WEEKDAY_NAMES})/|\\d[–,:-](?!(?:${MONTH_NAMES}|${WEEKDAY_NAMES})(?![a-z])))(?:\\d|@|(?:${FIRST_WORDS})(?![a-z]))`,
  'gi',
)
const PART_OF_DAY = wordPattern('(?:in the |at )?(?<part>morning|afternoon|evening|night)')
// In a line with a part of the day, these numbers are more likely times than prices.
const DOTTED_TIMES: [part: RegExp, time: RegExp][] = [
  [/\bmorning\b/i, /^(?:0?[6-9]|1[01])\.(?:00|15|30|45)/],
  [/\bafternoon\b/i, /^(?:1[2-7]|0?[1-5])\.(?:00|15|30|45)/],
  [/\b(?:evening|night|tonight)\b/i, /^(?:1[7-9]|2[0-3]|0?[6-9]|1[01])\.(?:00|15|30|45)/],
]

// What may connect two parts of a phrase: "Friday, at 3", "10:00 on Friday", "Friday · 3pm".
const JOIN =
  /^(?:[^\S\n\r]{1,2}|[^\S\n\r]?[,·–-][^\S\n\r]?)(?:(?:on|by|from|around|about|after|before) )?$/i
const MAX_JOIN_LENGTH = 10
const DAY_GAP = /^,?[^\S\n\r]{1,3}$/

export type LineContext = DateHabits & { today: string }

export function piecesOf(line: string, habits: LineContext): Piece[] {
  const context = { ...habits, dayFirst: readsDayFirst(line) ?? habits.dayFirst }
  const pieces: PossiblePiece[] = []
  let end = 0
  for (const { index } of line.matchAll(WORD_START)) {
    if (index < end) continue
    const last = pieces.at(-1)
    const found = readPieceAt(line, index, context, last)
    if (!found || (found.clock?.needs === 'a day in a line that says when' && !context.saysWhen))
      continue
    end = found.end
    const piece = { ...found, start: index }
    if (last && belongTogether(line, last, piece)) Object.assign(last, piece, { start: last.start })
    else pieces.push(piece)
  }
  return pieces.filter((piece): piece is Piece => Boolean(piece.days || piece.clock))
}

/** If one date in a line is unambiguous, the others use the same order of day and month. */
function readsDayFirst(line: string): boolean | undefined {
  for (const [, a, , b] of line.matchAll(NUMBERED_DATE)) {
    if (Number(a) > 12 !== Number(b) > 12) return Number(a) > 12
  }
}

const NUMBERED_DATE = /(?<![\d/.-])([0-3]?\d)([/-])([0-3]?\d)\2(?:20)?\d\d(?![\d/-])/g

function readPieceAt(
  text: string,
  start: number,
  context: LineContext,
  last: PossiblePiece | undefined,
): Omit<PossiblePiece, 'start'> | null {
  const found = readDaysAt(text, start, context.today, context)
  if (found) return { end: found.end, ...(found.days && { days: found.days }) }
  const isAfterDay =
    last?.days !== undefined && !last.clock && DAY_GAP.test(text.slice(last.end, start))
  const time = readClockAt(
    text,
    start,
    isAfterDay || (context.saysWhen === true && fitsPartOfDay(text, start)),
  )
  if (time) return { ...time, ...readZoneAt(text, time.end) }
  PART_OF_DAY.lastIndex = start
  const part = PART_OF_DAY.exec(text)?.groups?.part
  return part ? { end: PART_OF_DAY.lastIndex, part: part.toLowerCase() as PartOfDay } : null
}

/** In the line for an event, "evening" alone means 6pm, so the time in "parents evening 19.30" must be found. */
function fitsPartOfDay(text: string, start: number): boolean {
  const number = text.slice(start, start + 5)
  return DOTTED_TIMES.some(([part, time]) => time.test(number) && part.test(text))
}

function belongTogether(text: string, a: PossiblePiece, b: PossiblePiece): boolean {
  if (b.start - a.end > MAX_JOIN_LENGTH) return false
  // In "movie night Friday", "night" doesn't belong to the date.
  const hasDayOrTime = a.days !== undefined || a.clock !== undefined
  const isMoment = [a, b].some(({ days }) => days?.minutesFromNow !== undefined)
  const saysTwice = (a.days && b.days) || (a.clock && b.clock) || (partOfDay(a) && partOfDay(b))
  return hasDayOrTime && !isMoment && !saysTwice && JOIN.test(text.slice(a.end, b.start))
}

export function partOfDay({ part, days }: PossiblePiece): PartOfDay | undefined {
  return part ?? days?.part
}
