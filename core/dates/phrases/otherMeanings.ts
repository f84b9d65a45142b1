import { dayNumberOf } from '../dayKeys'
import { MINUTES_PER_DAY } from '../dayMinutes'
import { isDeadline, MONTH_NAMES, NOUN, UNTIL, WEEKDAY_NAMES } from './datePatterns'
import type { Piece } from './phrasePieces'
import type { ClockPhrase } from './times/clockTime'
import { earliestByWords, JOURNEY, wordsAround } from './times/usualHours'

const SAYS_DAY_NEXT = new RegExp(`\\b(?:this|on|by|next|due|${UNTIL}|before)\\s$`, 'i')
const BEFORE_NOUN = new RegExp(`^(?:['’]s)?[^\\S\\n\\r]{1,3}${NOUN}`, 'i')

const MAX_CLAUSE_LENGTH = 200
/** A date without a year that is further away has just passed. */
const MAX_DAYS_AHEAD = 334
const IS_EXCEPTED = new RegExp(
  `\\b(?:since|except(?: for)?|apart from|instead of|(?<!\\b(?:why|or) )not)\\s(?:about |around |on )?(?:${WEEKDAY_NAMES}s?(?:,? (?:and|or) |, ))?[*_~]*$`,
  'i',
)
/** What is between two days of a list or a range. */
const BETWEEN_DAYS = /[,;.!?&]|\b(?:and|or|then|to|till?|until)\b|^\s?[-–—]\s?$/i
/** "Dentist moved from Monday to Thursday", "Shift dentist from Monday to Thursday", but not "Night shift from Monday …" */
const MOVED = '\\b(?:moved?|rescheduled?|postponed?|shifted|changed)\\b'
const MOVED_FROM = new RegExp(`(?:${MOVED}(?:[^,;.!?]*\\bfrom)?|^shift [^,;.!?]+ from)\\s$`, 'i')
/** "The trip on 5 May has been moved to 12 May", but not "Ask tomorrow if the trip has been moved to 12 May" */
const MOVED_TO = new RegExp(
  `^(?:['’]s)?(?: ${NOUN}[^\\s,;:.!?]*){0,2}(?: (?:has|have|is|was|be|been|now))* \\(?${MOVED}[^,;.!?]{0,20} to $`,
  'i',
)
const OPENING = /\b(?:opens?|closes?|shuts?)\s$/i
/** "Away from Monday" begins then. "The photos from Saturday" are older, and "new hours from Monday" may be either. */
const BEGINS_FROM =
  /\b(?:away|off|out|open|closed|free|available|back|home|leave|holiday|valid|starts?|starting|moved|every|each|daily|days?|weeks?)\b[^,;.!?]*\sfrom\s$/i
/** Not in "Refund from Monday to check" */
const HAS_END = new RegExp(
  `^\\s?(?:(?:[-–—]|to\\b) ?(?:the |next )?(?:\\d|(?:${WEEKDAY_NAMES}|${MONTH_NAMES})\\b)|${UNTIL}\\b)`,
  'i',
)
const HAS_TIME = /^\s?(?:at|on ?wards?|\d)\b/i
/** What people write about things that are over. */
const PAST_TENSE = `(?:${[
  'was|were|had|did|went|came|got|took|gave|made|met|saw|said|told|spoke|heard|thought|felt|wrote|rang|lost|found',
  'bought|sold|brought|sent|spent|paid|left|kept|broke|fell|flew|drove|rode|ran|swam|won|woke|slept|ate|drank|stood|sang',
  'talked|visited|called|played|picked|dropped|arrived|landed|walked|cycled|finished|ordered|missed|rained',
].join('|')})`
/** "Collected the bike on Monday", but not "booked the dentist on Monday", "get the car serviced on Monday" or "Ahmed". */
const REGULAR_PAST =
  '(?:(?:i|we|he|she|they)\\s)?(?!(?:ask|book|plann|mov|(?:re)?schedul|invit|arrang|confirm|postpon|delay|reserv|expect|ahm|moham+)ed\\b)[a-z]{2,}[^\\We]ed'
/** "Met Ana on Monday", "Ran 5k in 25 min", "ring the bank about the card lost on Monday" */
const PAST_TENSE_BEFORE = new RegExp(
  `(?:^|[.!?]\\s)[\\s>*-]*(?:(?:\\S+\\s){0,3}${PAST_TENSE}|${REGULAR_PAST})\\s(?:[^,;.!?]|\\.\\d)*$|\\b${PAST_TENSE}\\son\\s$`,
  'i',
)

/**
 * Whether a phrase without a day, such as "at 7" or "10:30", is a time. `line.saysWhen` is true
 * where a time is expected, as in a date field, and `line.hasDay` if the caller or another phrase
 * gives the day.
 */
export function countsAsTime(
  text: string,
  { start, end, clock }: Piece,
  line: { saysWhen: boolean; hasDay: boolean; hasDayWithTime: boolean },
): boolean {
  const before = text.slice(Math.max(0, start - 8), start)
  // "Ask about the 8am slot"
  if (!line.hasDay && /\b(?:the|his|her)\s$/i.test(before) && isBeforeNoun(text, end)) return false
  // "The shop opens at 9"
  if (!line.hasDay && !line.saysWhen && OPENING.test(before)) return false
  switch (clock?.needs) {
    case 'no noun': {
      // "Party at 22 Hay Hill" is an address, but "party at 7 bring wine" may be a time.
      const { minute } = clock.first
      const mayBeTime = line.saysWhen && (minute < 13 * 60 || minute === MINUTES_PER_DAY)
      return mayBeTime || !isBeforeNoun(text, end)
    }
    case 'a day next to it':
      // The day is missing, but a line that is known to say when is enough.
      return line.saysWhen && (line.hasDay || !isLengthOrVerse(text, start, end, clock))
    case 'a day in a line that says when':
      // "Essay (8-10 pp.) due Friday 5pm", but not "Yoga 6-7, dinner Friday 8pm"
      if (line.hasDayWithTime && clock.second && isBeforeNoun(text, end)) return false
      return line.saysWhen && line.hasDay
    default:
      return true
  }
}

/** "Watch lecture 3 (23:25)" and "John 3:16", but not "train 17:42" or "due 11:59" */
function isLengthOrVerse(
  text: string,
  start: number,
  end: number,
  { first }: ClockPhrase,
): boolean {
  if (text[start - 1] === '(' && text[end] === ')') return true
  const isUsual = first.minute % 5 === 0 || first.minute % 60 === 59
  if (isUsual || JOURNEY.test(wordsAround(text, start, end))) return false
  return earliestByWords(text, start, end) === null
}

type Neighbours = { previous: Piece | undefined; next: Piece | undefined }

/** Whether the day before or after a day shows that it is part of a name, or no longer true. */
export function isOverruled(text: string, piece: Piece, { previous, next }: Neighbours): boolean {
  if (next?.days && MOVED_TO.test(text.slice(piece.end, next.start))) return true
  return isNameAfterDate(text, piece, previous) || isNameBeforeDay(text, piece, next)
}

/** "Friday 12 February - Mothering Sunday service 9:30", but not "14 January - Sunday Paris" */
function isNameAfterDate(text: string, piece: Piece, date: Piece | undefined): boolean {
  if (!date?.days || date.days.isWeekday || !piece.days?.isWeekday || piece.clock) return false
  const between = text.slice(date.end, piece.start)
  // In a diary, "5 January: Monday call at 3" is about the Monday after, but "5 March: Mothering Sunday service" isn't.
  if (piece.days.first >= date.days.first && !/\p{Lu}\p{L}+ $/u.test(between)) return false
  const beginsLine = !/[\p{L}\p{N}]/u.test(text.slice(0, date.start))
  return beginsLine && isBeforeNoun(text, piece.end) && !BETWEEN_DAYS.test(between)
}

/** "Monday club on Thursday", "Sunday lunch 21 March" */
function isNameBeforeDay(text: string, piece: Piece, next: Piece | undefined): boolean {
  if (!next?.days || !piece.days?.isWeekday || piece.clock) return false
  const isSameWeekday = (dayNumberOf(next.days.first) - dayNumberOf(piece.days.first)) % 7 === 0
  // "Remembrance Sunday (8 November)"
  if (isSameWeekday && text.slice(piece.end, next.start) === ' (') return true
  if (!isBeforeNoun(text, piece.end)) return false
  // "RSVP by Friday party on 16 January", but not "by Sunday lunch 21 March"
  if (!isSameWeekday && isDeadline(text, piece.start)) return false
  const between = text.slice(piece.end, next.start)
  return (
    !/[,;.:!?&]|\b(?:and|or|then)\b/i.test(between) &&
    (!next.days.isWeekday || /\bon\s$/i.test(between))
  )
}

/** Whether the words around a date rule it out: "since Monday", "except Sunday", "moved from Monday". */
export function isRuledOut(
  text: string,
  { start, end, days, clock }: Piece,
  { today, next }: { today: string; next: Piece | undefined },
): boolean {
  const before = text.slice(Math.max(0, start - MAX_CLAUSE_LENGTH), start)
  // "Not before 9 tomorrow" is tomorrow at 9.
  const isEarliest = /^before\b/i.test(text.slice(start, end))
  if ((IS_EXCEPTED.test(before) && !isEarliest) || /\bhow (?:did|was)\s$/i.test(before)) return true
  // "Sunday was lovely"
  if (days?.isWeekday && /^\s(?:was|were|went)\b/i.test(text.slice(end, end + 6))) return true
  if (/\bfrom\s$/i.test(before)) {
    const after = text.slice(end, end + 20)
    // "Refund from 2 February" and "closed from 2 February", typed a few days later, aren't about next year.
    const isNextYear = days && dayNumberOf(days.first) - dayNumberOf(today) > MAX_DAYS_AHEAD
    if (isNextYear && !/\d{4}/.test(text.slice(start, end)) && !HAS_END.test(after)) return true
    const mayBeOver = days?.isWeekday && !clock && !BEGINS_FROM.test(before)
    if (mayBeOver && !HAS_END.test(after) && !HAS_TIME.test(after)) return true
  }
  // "Dentist moved Friday to 2pm" is still on Friday.
  const hasNewTime = days && next?.clock && !next.days
  if (!hasNewTime && MOVED_FROM.test(before) && /^\sto\s/i.test(text.slice(end, end + 4)))
    return true
  const mayBePast = days?.isWeekday
    ? /\b(?:on|all)\s$/i.test(before)
    : /^(?:in|at)\s/i.test(text.slice(start, start + 3))
  return mayBePast && PAST_TENSE_BEFORE.test(before)
}

/**
 * Whether a short weekday name counts as another word: "we sat", "SAT exam", "Sun cream". In a line that says when,
 * "pay cleaner fri" is a day.
 */
export function isOrdinaryWord(
  text: string,
  { start, end }: { start: number; end: number },
  saysWhen: boolean,
): boolean {
  const words = text.slice(start, end).replace(/\.$/, '')
  if (!/^(?:mon|tue|wed|thu|fri|sat|sun)$/i.test(words)) return false
  if (saysWhen) {
    const around = text.slice(Math.max(0, start - 10), end + 20)
    return OTHER_SAT_SUN_OR_WED.test(around)
  }
  if (/^(?:SAT|SUN)$/.test(words)) return true
  // "Sat with Ana for an hour"
  if (/^Sat (?:with|in|on|by|through|down)\b/.test(text.slice(start, end + 8))) return true
  if (/^(?:Sat|Sun)$/.test(words)) return isBeforeNoun(text, end)
  if (!/^[a-z]/.test(words)) return false
  const mayBeNoun = /^(?:mon|wed|sat|sun)$/.test(words) && isBeforeNoun(text, end)
  return !SAYS_DAY_NEXT.test(text.slice(Math.max(0, start - 8), start)) || mayBeNoun
}

const OTHER_SAT_SUN_OR_WED =
  /\bsun[ -]?(?:cream|screen|lotion|block|hats?|glasses|tan|bed|shade|spray|dress|dried|protection|flowers?)\b|\b(?:in|the|some|of) sun\b|\bsat[ -]?(?:navs?|phone|tv|dish|down|tests?|exams?|prep|scores?)\b|\b(?:to|they|get|newly) wed\b/i

function isBeforeNoun(text: string, end: number): boolean {
  return BEFORE_NOUN.test(text.slice(end, end + 20))
}
