import { dayNumberOf, mondayOf, monthKeyOfDay, shiftDay } from '../dayKeys'
import { dayMinuteAt, MINUTES_PER_DAY } from '../dayMinutes'
import { correctLine } from './correctLine'
import { MONTH_NAMES, UNTIL, WEEKDAY_NAMES } from './datePatterns'
import { monthOf } from './days/monthDays'
import { firstRepeatDay, nextRepeatDay, type Repeat } from './days/repeat'
import { overlaps, type PhraseRange } from './phraseRanges'
import { blank } from './readableText'
import { type DatePhrase, type ReadingContext, readDatePhrases } from './readDatePhrases'
import { type DurationPhrase, findDurationPhrase } from './times/durationPhrases'
import { PART_OF_DAY, type PartOfDay, partOfDayNamed } from './times/usualHours'
import { withUntil } from './withUntil'

/** Everything that a typed line says about when. Tasks and events choose what they use. */
export type TypedLine = {
  /** Days and times, in order. If something repeats, its phrase has the first day. */
  phrases: readonly DatePhrase[]
  /** "For 2 hours" */
  length: DurationPhrase | null
  /** "All day" */
  allDay: PhraseRange | null
  /** "Night" in "movie night on Friday" */
  partOfDay: (PhraseRange & { part: PartOfDay }) | null
}

export type LineContext = Omit<ReadingContext, 'isPlan' | 'isPast' | 'saysWhen'>

type RepeatPhrase = DatePhrase & { repeat: Repeat }

const NOON = 720
const ALL_DAY = /\b(?:all|whole)[ -]day\b/i
/** Not in "3 night stay", which says how long it lasts. */
const PART = new RegExp(
  `(?<!\\d[ -](?=ni))\\b(?:in the )?(?:to|2)?${PART_OF_DAY}\\b(?! (?:away|off|shift)\\b)`,
  'i',
)
const PERIOD = '(?:week|month|year|spring|summer|autumn|fall|winter|term|holidays?)'
/** "Every day until Friday", "every Monday this term" */
const HAS_LIMITS = new RegExp(
  `\\b(?:${UNTIL}|except|unless|(?:but|by|before) not|(?:this|next|in the) ${PERIOD}|for (?:\\w+ ){1,2}(?:day|week|month|year)s?)\\b`,
  'i',
)
const FROM = /\b(?:from|starting|starts|beginning|since)(?: on| in)?\s$/i
const FROM_MONTH = new RegExp(
  `\\b(?:from|starting|starts|beginning)(?: in)? (?<month>${MONTH_NAMES})\\b(?! \\d)`,
  'i',
)
const NEXT_PERIOD = new RegExp(`^next (week|month)\\b(?! (?:on )?${WEEKDAY_NAMES}\\b)`, 'i')

export function readTypedLine(typed: string, context: LineContext): TypedLine {
  const { text, typedRange } = correctLine(typed)
  const ignored = context.ignored?.map((words) => correctLine(words).text)
  const { phrases, length, allDay, partOfDay } = readLineOf(text, { ...context, ignored })
  const asTyped = <Found extends PhraseRange>(found: Found | null) =>
    found && { ...found, ...typedRange(found) }
  return {
    phrases: phrases.map(({ dayAt, since, ...phrase }) => ({
      ...phrase,
      ...typedRange(phrase),
      dayAt: dayAt === null ? null : typedRange({ start: dayAt, end: dayAt + 1 }).start,
      ...(since && { since: typedRange(since) }),
    })),
    length: asTyped(length),
    allDay: asTyped(allDay),
    partOfDay: asTyped(partOfDay),
  }
}

function readLineOf(line: string, context: LineContext): TypedLine {
  const phrases = readDatePhrases(line, { ...context, isPlan: true, saysWhen: true })
  const repeating = phrases.find((phrase): phrase is RepeatPhrase => phrase.repeat !== undefined)
  const text = (context.ignored ?? []).reduce(
    (rest, words) => rest.replaceAll(words, blank(words)),
    line,
  )
  const length = findDurationPhrase(text)
  const allDay = ALL_DAY.exec(text)
  const part = PART.exec(text)
  return {
    phrases: repeating ? withFirstDay(line, phrases, repeating, context) : phrases,
    // The "2 hours" in "2 hours from now" isn't a length.
    length: length && !phrases.some((phrase) => overlaps(phrase, length)) ? length : null,
    allDay: allDay && rangeOf(allDay),
    partOfDay: part && {
      ...rangeOf(part),
      part: partOfDayNamed(part.groups?.part ?? ''),
    },
  }
}

/** Finds the first day of "every Tuesday and Thursday at 4" or "every month from 1 June". */
function withFirstDay(
  line: string,
  phrases: readonly DatePhrase[],
  repeating: RepeatPhrase,
  { now, zone, day }: LineContext,
): DatePhrase[] {
  const { repeat } = repeating
  const hasOwnDays = repeat.weekdays.length > 0 || repeat.dates.length > 0
  const others = phrases.filter((phrase) => phrase !== repeating && !withUntil(line, phrase))
  const isStart = ({ start, isWeekday }: DatePhrase) =>
    !hasOwnDays || !isWeekday || FROM.test(line.slice(Math.max(0, start - 14), start))
  const since = others.find((phrase) => phrase.hasDay && !phrase.repeat && isStart(phrase))
  const time = others.find(({ from }) => from.minute !== null)
  const present = dayMinuteAt(now, time?.from.zone ?? zone)
  // "Every day from 28 December to 5 January", typed on 1 January, goes on from today.
  const hasBegun = since?.to && since.from.day < present.day && present.day <= since.to.day
  const sinceDay = since && (hasBegun ? present.day : startOfPeriod(line, since))
  const month = FROM_MONTH.exec(line)?.groups?.month
  const start = sinceDay ?? (month ? firstDayOfMonth(month, present.day) : day)
  // "Training Thursday Friday", typed on a Friday, begins next week.
  const isLater = !repeat.isComplete && repeating.from.day > present.day
  const first = firstRepeatDay(repeat, start ?? (isLater ? repeating.from.day : present.day))
  const minute = time?.from.minute ?? null
  // "Every morning" begins tomorrow if it is already afternoon.
  const lastMinute = minute ?? (/\bmorning\b/i.test(line) ? NOON : MINUTES_PER_DAY)
  const isOver = (!since || hasBegun) && first === present.day && lastMinute <= present.minute
  const firstDay = isOver ? nextRepeatDay(repeat, first) : first

  const rest = [repeating, ...others].reduce(withoutRange, line)
  const namesOtherDays = others.some((phrase) => phrase.hasDay && phrase !== since)
  // "Every day from 4 to 8 January, 3 to 4pm", but not "every day from 4 January 3 to 4pm"
  const days = since?.to ? dayNumberOf(since.to.day) - dayNumberOf(since.from.day) : 0
  const hasLastDay = days > 1 || since?.to?.minute === null
  const isComplete = repeat.isComplete && !namesOtherDays && !hasLastDay && !HAS_LIMITS.test(rest)
  const times = others.filter((phrase) => !phrase.hasDay)
  const { from, to } = movedToDay(since ?? repeating, firstDay)
  const lastTime = to && to.minute !== null ? { ...to, day: firstDay } : null
  return [
    {
      ...repeating,
      from,
      to: hasLastDay ? lastTime : to,
      repeat: { ...repeat, isComplete },
      ...(since && { since: { start: since.start, end: since.end } }),
    },
    ...times.map((phrase) => ({ ...movedToDay(phrase, firstDay), dayAt: repeating.start })),
  ]
}

/** "Every Tuesday from next week" begins in that week, even if "next week" alone is a later day of it. */
function startOfPeriod(line: string, { start, end, from }: DatePhrase): string {
  const [, period] = NEXT_PERIOD.exec(line.slice(start, end)) ?? []
  if (!period) return from.day
  return /week/i.test(period) ? mondayOf(from.day) : `${monthKeyOfDay(from.day)}-01`
}

/** The next first day of a month, or `today` if it is in that month. */
function firstDayOfMonth(name: string, today: string): string {
  const month = monthOf({ month: name }, today)
  return month === monthKeyOfDay(today) ? today : `${month}-01`
}

function movedToDay(phrase: DatePhrase, day: string): DatePhrase {
  const { from, to } = phrase
  const days = dayNumberOf(day) - dayNumberOf(from.day)
  return { ...phrase, from: { ...from, day }, to: to && { ...to, day: shiftDay(to.day, days) } }
}

function rangeOf({ 0: words, index }: RegExpExecArray): PhraseRange {
  return { start: index, end: index + words.length }
}

function withoutRange(text: string, { start, end }: PhraseRange): string {
  return text.slice(0, start) + blank(text.slice(start, end)) + text.slice(end)
}
