import { dayKeyInZone, type Instant } from '../../dates/zones'
import { rowDayWording, rowTimeWording } from '../rowDayWording'
import type { TaskRow } from '../taskRow'
import { arrangeOnCard } from './arrangeOnCard'
import type { TaskClasses } from './taskClasses'
import { type CardEntry, type ListRow, listRow, type TaskCard } from './taskList'
import { byPersonsOrderThenDay, madeAt } from './taskOrder'

/** Today's tasks, both as a flat list and arranged as cards. */
export type TodayLists = {
  overdue: ListRow[]
  today: ListRow[]
  done: ListRow[]
  cards: TaskCard[]
  emptyLine: string | null
}

type TodayInput = {
  classes: TaskClasses
  /** Null while loading. */
  doneToday: readonly TaskRow[] | null
  /** Whether the list ends with a link to all completed tasks. */
  hasDone?: boolean
  now: Instant
  zone: string
  /** Whether to suggest undated tasks that AI found in notes. */
  suggest?: boolean
}

const MAX_SUGGESTIONS = 5

export function buildToday(input: TodayInput): TodayLists {
  const { classes, hasDone = false, now, zone, suggest = false } = input
  const todayKey = dayKeyInZone(now, zone)
  const overdue = [...classes.overdue]
    .sort((a, b) => a.day.index - b.day.index || byPersonsOrderThenDay(a, b))
    .map(({ task, day }) =>
      listRow('overdue', task, { dayKey: day.key, right: rowDayWording(day, todayKey) }),
    )
  const today = [...classes.today]
    .sort(byPersonsOrderThenDay)
    .map(({ task, day }) => listRow('today', task, { dayKey: day.key, right: rowTimeWording(day) }))
  const done = (input.doneToday ?? []).map((task) => listRow('done', task))
  const suggestions = suggest ? suggestedRows(classes.undated, now) : []

  const isEmpty = overdue.length + today.length === 0
  const nothingLeft = done.length > 0 ? 'All done for today' : 'Nothing due today'
  const cards = [
    ...overdueCard(overdue),
    todayCard({ todayKey, today, suggestions, nothingLeft, isAlone: overdue.length === 0 }),
    ...doneCard(done, hasDone),
  ]
  return { overdue, today, done, cards, emptyLine: isEmpty ? nothingLeft : null }
}

function overdueCard(rows: ListRow[]): TaskCard[] {
  if (rows.length === 0) return []
  const head = { text: 'Overdue', tone: 'danger', action: 'Move all to today' } as const
  return [{ key: 'today:overdue', head, day: null, entries: arrangeOnCard(rows) }]
}

type TodayCardParts = {
  todayKey: string
  today: ListRow[]
  suggestions: ListRow[]
  nothingLeft: string
  isAlone: boolean
}

function todayCard(parts: TodayCardParts): TaskCard {
  const { todayKey, today, suggestions, nothingLeft, isAlone } = parts
  const rows: CardEntry[] = arrangeOnCard(today)
  const line: CardEntry = { kind: 'words', headline: nothingLeft }
  return {
    key: 'today:today',
    head: isAlone ? null : { text: 'Today', tone: 'accent' },
    day: todayKey,
    entries: [
      ...(rows.length > 0 || !isAlone ? rows : [line]),
      ...fold('suggested', 'Suggested', suggestions),
    ],
  }
}

function doneCard(done: ListRow[], hasDone: boolean): TaskCard[] {
  const link: CardEntry = { kind: 'link', id: 'allDone', label: 'All done tasks' }
  const entries = [...fold('done', 'Done today', done), ...(hasDone ? [link] : [])]
  return entries.length > 0 ? [{ key: 'today:done', head: null, day: null, entries }] : []
}

function fold(id: 'suggested' | 'done', label: string, rows: ListRow[]): CardEntry[] {
  return rows.length > 0 ? [{ kind: 'fold', id, label, count: rows.length, rows }] : []
}

/** The newest suggestions, except those put off with "Not now". */
function suggestedRows(undated: readonly TaskRow[], now: Instant): ListRow[] {
  const time = new Date(now).getTime()
  return undated
    .filter(({ origin, parentTaskId }) => origin === 'found' && parentTaskId === null)
    .filter(({ suggestAfter }) => !(Date.parse(suggestAfter ?? '') > time))
    .sort((a, b) => madeAt(b) - madeAt(a))
    .slice(0, MAX_SUGGESTIONS)
    .map((task) => listRow('suggestion', task))
}
