import {
  mergeRuns,
  overlaps,
  type PhraseRange,
} from '@fendles/app/base/dates/event-phrases/textRuns'
import { readTypedDates } from '@fendles/app/base/dates/readTypedDates'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { clockTime, dayMinuteAt } from '@fendles/core/dates/dayMinutes'
import {
  firstDayOfPhrase,
  type RepeatPhrase,
  readRepeatPhrase,
} from '@fendles/core/tasks/repeatPhrase'

/** The due date, time and repeat found in a task's text. `runs` are the positions of the words that name them. */
type LineWhen = {
  dueOn: string
  dueTime: string | null
  repeat: string | null
  runs: PhraseRange[]
}

type LineContext = {
  now: Date
  zone: string
  /** The day to use if the text contains only a time. */
  day?: string
  /** Words to ignore, because the person removed the date that was found in them. */
  dropped?: readonly string[]
  /** The repeat that the person chose, or null if they removed it. By default, the text decides. */
  repeat?: string | null
}

export function readLineWhen(line: string, context: LineContext): LineWhen | null {
  const text = blankOutWords(line, context.dropped ?? [])
  const repeat = readRepeatPhrase(text)
  const when = repeat ? readRepeatingLine(repeat, context) : readSingleLine(text, context)
  return when && { ...when, repeat: context.repeat === undefined ? when.repeat : context.repeat }
}

function readSingleLine(line: string, { now, zone, day }: LineContext): LineWhen | null {
  const phrases = readTypedDates(line, { now, zone, day })
  const first = phrases.find(({ hasDay }) => hasDay) ?? phrases[0]
  if (!first) return null
  // "Friday dinner with Ana at 8" says the day and the time in two places.
  const time = phrases.find(
    ({ hasDay, from }) => !hasDay && from.minute !== null && from.day === first.from.day,
  )
  const { from } = first.from.minute === null && time ? time : first
  const dueTime = from.minute === null ? null : clockTime(from.minute)
  const used = from === first.from || !time ? [first] : [first, time]
  const runs = mergeRuns(
    line,
    used.map(({ start, end }) => ({ start, end })),
  )
  return { dueOn: from.day, dueTime, repeat: null, runs }
}

/** Finds the first day of "every Tuesday and Thursday at 4" or "every month from 1 June". */
function readRepeatingLine(repeat: RepeatPhrase, { now, zone, day }: LineContext): LineWhen {
  // "13.02." could be a number, but not in "Birthday Leo 13.02. every year".
  const phrases = readTypedDates(repeat.rest, { now, zone, saysWhen: repeat.isYearly })
  const start = phrases.find((phrase) => phrase.hasDay && !overlaps(phrase, repeat))
  const time = phrases.find(({ from }) => from.minute !== null)
  const dueTime = time ? clockTime(time.from.minute ?? 0) : null
  const present = dayMinuteAt(now, zone)
  const firstDay = firstDayOfPhrase(repeat, start?.from.day ?? day ?? present.day)
  const isOver =
    !start && firstDay === present.day && dueTime !== null && dueTime <= clockTime(present.minute)
  const runs = mergeRuns(
    repeat.rest,
    [repeat, start, time].flatMap((run) => (run ? { start: run.start, end: run.end } : [])),
  )
  return {
    dueOn: isOver ? firstDayOfPhrase(repeat, shiftDay(firstDay, 1)) : firstDay,
    dueTime,
    repeat: repeat.rule,
    runs,
  }
}

/** Replaces each letter of the dropped words with "|", so that the offsets of all other words stay the same. */
export function blankOutWords(line: string, dropped: readonly string[]): string {
  return dropped.reduce((rest, words) => rest.replaceAll(words, '|'.repeat(words.length)), line)
}
