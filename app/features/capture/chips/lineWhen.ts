import { mergeRuns, type PhraseRange } from '@fendles/app/base/dates/event-phrases/textRuns'
import { readTypedDates } from '@fendles/app/base/dates/readTypedDates'
import { clockTime } from '@fendles/core/dates/dayMinutes'

/** The due date and time found in a task's text. `runs` are the positions of the words that name them. */
type LineWhen = { dueOn: string; dueTime: string | null; runs: PhraseRange[] }

type LineContext = {
  now: Date
  zone: string
  /** The day to use if the text contains only a time. */
  day?: string
  /** Words to ignore, because the person removed the date that was found in them. */
  dropped?: readonly string[]
}

export function readLineWhen(line: string, context: LineContext): LineWhen | null {
  const { now, zone, day, dropped = [] } = context
  const phrases = readTypedDates(blankOutWords(line, dropped), { now, zone, day })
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
  return { dueOn: from.day, dueTime, runs }
}

/** Replaces each letter of the dropped words with "|", so that the offsets of all other words stay the same. */
export function blankOutWords(line: string, dropped: readonly string[]): string {
  return dropped.reduce((rest, words) => rest.replaceAll(words, '|'.repeat(words.length)), line)
}
