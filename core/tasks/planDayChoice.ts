import { clockTimeInZone } from '../dates/dayMinutes'
import type { DateHighlight } from '../dates/phrases/detectDateSpans'
import { withoutPhrase } from '../dates/phrases/withoutPhrase'
import { dayKeyInZone } from '../dates/zones'
import type { ThingId } from '../ids/recordId'
import { startWithCapital } from '../values/startWithCapital'
import { readAnchor, resolveBlockAnchor } from './blockAnchor'
import { type CharRange, sentenceAround } from './sentenceAround'
import { localDayOf, type TaskDay } from './taskDay'
import { cleanTaskName, cutTaskName } from './taskName'

/** What giving a day to a date phrase in a note comes to. */
export type DayChoicePlan =
  /** No words of the note could carry the task. */
  | { kind: 'nothing_to_anchor' }
  | { kind: 'unchanged'; taskId: ThingId }
  | { kind: 'set'; taskId: ThingId; day: TaskDay }
  | { kind: 'make'; selection: CharRange; name: string | null; day: TaskDay }

/** A task of the note, with its place in the text. */
export type NoteDateTask = TaskDay & { id: ThingId } & Parameters<typeof readAnchor>[0]

type DayChoice = {
  /** With the day that the person chose. */
  phrase: Omit<DateHighlight, 'hasDay'>
  content: string
  tasks: readonly NoteDateTask[]
  zone: string
}

/** The day goes to the task in whose words the phrase stands, or makes one of the sentence around it. */
export function planDayChoice({ phrase, content, tasks, zone }: DayChoice): DayChoicePlan {
  const day = dayOfPhrase(phrase, zone)
  const task = taskAround(phrase, content, tasks)
  if (task) {
    const { dueOn, dueTime } = localDayOf(task, zone)
    const isSame = dueOn === day.dueOn && (day.dueTime === null || day.dueTime === dueTime)
    return isSame ? { kind: 'unchanged', taskId: task.id } : { kind: 'set', taskId: task.id, day }
  }
  const selection = sentenceAround(content, phrase)
  if (selection === null) return { kind: 'nothing_to_anchor' }
  const sentence = content.slice(selection.start, selection.end)
  return { kind: 'make', selection, name: nameWithoutPhrase(sentence, phrase.text), day }
}

export function dayOfPhrase({ date, hasTime }: DayChoice['phrase'], zone: string): TaskDay {
  const dueTime = hasTime ? clockTimeInZone(date, zone) : null
  return { dueOn: dayKeyInZone(date, zone), dueTime, dueZone: null }
}

/** Of a list and its line, the line. */
function taskAround(
  { start, end }: CharRange,
  content: string,
  tasks: readonly NoteDateTask[],
): NoteDateTask | null {
  let closest: { task: NoteDateTask; length: number } | null = null
  for (const task of tasks) {
    const anchor = readAnchor(task)
    if (anchor === null) continue
    const range = resolveBlockAnchor(content, anchor)
    const length = range.end - range.start
    const holdsPhrase = range.state !== 'drifted' && range.start <= start && range.end >= end
    if (holdsPhrase && (closest === null || length < closest.length)) closest = { task, length }
  }
  return closest?.task ?? null
}

/** "Pay rent" of "Pay rent on 1 June". */
export function nameWithoutPhrase(sentence: string, phrase: string): string | null {
  const name = cleanTaskName(sentence)
  if (name === null) return null
  const words = phrase.trim()
  const start = words === '' ? -1 : name.indexOf(words)
  const rest = start === -1 ? '' : withoutPhrase(name, { start, end: start + words.length })
  const said = /[\p{L}\p{N}]/u.test(rest) ? startWithCapital(rest) : name
  return cutTaskName(cleanTaskName(said) ?? '') || null
}
