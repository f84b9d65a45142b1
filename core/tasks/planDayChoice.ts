import { clockTimeInZone } from '../dates/dayMinutes'
import { type DateHighlight, detectDateSpans } from '../dates/phrases/detectDateSpans'
import { withoutPhrase } from '../dates/phrases/withoutPhrase'
import { dayKeyInZone } from '../dates/zones'
import type { ThingId } from '../ids/recordId'
import { startWithCapital } from '../values/startWithCapital'
import { readAnchor, resolveBlockAnchor, type StoredAnchor } from './blockAnchor'
import { type CharRange, sentenceAround } from './sentenceAround'
import { localDayOf, type TaskDay } from './taskDay'
import { checklistTaskName, cleanTaskName } from './taskName'

/** How a date in a note becomes the due date of a task. */
export type DayChoicePlan =
  /** The text doesn't contain the phrase. */
  | { kind: 'nothing_to_anchor' }
  | { kind: 'unchanged'; taskId: ThingId }
  /** `words` are the task's new words in the note, if they have changed. */
  | { kind: 'set'; taskId: ThingId; day: TaskDay; words?: CharRange }
  /** Creates a task from the sentence at `selection`. */
  | { kind: 'make'; selection: CharRange; name: string | null; day: TaskDay }

export type NoteDateTask = TaskDay &
  StoredAnchor & {
    id: ThingId
    /** The task's name. Null once the task is done. */
    openName: string | null
  }

type DayChoice = {
  /** The phrase, with the day that it means. */
  phrase: Omit<DateHighlight, 'hasDay' | 'text'>
  content: string
  noteTitle: string
  tasks: readonly NoteDateTask[]
  zone: string
}

/**
 * Sets the due date of the task that contains the phrase. If there is none, creates a task from the surrounding
 * sentence.
 */
export function planDayChoice({
  phrase,
  content,
  noteTitle,
  tasks,
  zone,
}: DayChoice): DayChoicePlan {
  const day = dayOfPhrase(phrase, zone)
  const task = taskAround(phrase, content, tasks)
  if (task) return planNewDay(task, day, zone)
  const selection = sentenceAround(content, phrase)
  if (selection === null) return { kind: 'nothing_to_anchor' }
  const sentence = content.slice(selection.start, selection.end)
  const start = phrase.start - selection.start
  const range = { start, end: phrase.end - selection.start }
  // A note title such as "Monday" isn't used as the task's name: it could contradict the due date.
  const hasDate = detectDateSpans(noteTitle, phrase.date, zone).length > 0
  const name = nameWithoutPhrase(sentence, range, hasDate ? sentence : noteTitle)
  // "Dentist Sunday" has become "Dentist Monday", so its task moves instead of getting a twin.
  const reworded = tasks.find(
    (one) => name !== null && one.openName === name && isGone(one, content),
  )
  if (!reworded) return { kind: 'make', selection, name, day }
  const plan = planNewDay(reworded, day, zone)
  return plan.kind === 'set' ? { ...plan, words: selection } : plan
}

function planNewDay(task: NoteDateTask, day: TaskDay, zone: string): DayChoicePlan {
  const current = localDayOf(task, zone)
  const wanted = localDayOf(day, zone)
  const isSame =
    current.dueOn === wanted.dueOn &&
    (wanted.dueTime === null || wanted.dueTime === current.dueTime)
  return isSame ? { kind: 'unchanged', taskId: task.id } : { kind: 'set', taskId: task.id, day }
}

/** Whether the words from which a task was created are no longer in the note. */
function isGone(task: NoteDateTask, content: string): boolean {
  const anchor = readAnchor(task)
  return anchor !== null && resolveBlockAnchor(content, anchor).state === 'drifted'
}

/** The day and time as written, in the time zone that the phrase names. */
export function dayOfPhrase(
  { date, hasTime, zone: named }: DayChoice['phrase'],
  zone: string,
): TaskDay {
  const dueTime = hasTime ? clockTimeInZone(date, named ?? zone) : null
  return { dueOn: dayKeyInZone(date, named ?? zone), dueTime, dueZone: named ?? null }
}

/** If a task and its subtask both contain the phrase, returns the subtask. */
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

/** Marks where the phrase was, because removing the formatting moves the text around it. */
const PHRASE = '\uE000'

/** Matches "Due:" and "The deadline is". */
const DATE_LABEL =
  /^[^\p{L}\p{N}]*(?:the )?(?:due|(?:due )?date|deadline|time|when)(?: is)?[^\p{L}\p{N}]*$/iu

/**
 * "Pay rent on 1 June" becomes "Pay rent". A sentence that is only a date stays as it is. Returns
 * `fallback` if the other words only say what the date is, as in "Due: 1 June".
 */
export function nameWithoutPhrase(
  sentence: string,
  { start, end }: CharRange,
  fallback = sentence,
): string | null {
  const marked = cleanTaskName(sentence.slice(0, start) + PHRASE + sentence.slice(end)) ?? ''
  if (!hasWords(marked)) return checklistTaskName(sentence)
  const at = marked.indexOf(PHRASE)
  const rest = at === -1 ? '' : withoutPhrase(marked, { start: at, end: at + 1 })
  const isName = hasWords(rest) && !DATE_LABEL.test(rest)
  return checklistTaskName(isName ? startWithCapital(rest) : fallback)
}

const hasWords = (text: string) => /[\p{L}\p{N}]/u.test(text)
