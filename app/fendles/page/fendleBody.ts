import type { RecentNote } from '@fendles/client/reads/recentNotes'
import type { Checklists } from '@fendles/core/tasks/checklists/checklistLines'
import { tasksByBand, tasksByDay } from '@fendles/core/tasks/lists/taskBands'
import type { CardRow } from '@fendles/core/tasks/lists/taskList'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { numberWords } from '@fendles/core/wording/count'

/** What a fendle's page has read: the first notes and tasks, and how many there are. */
export type FendleContent = {
  notes: readonly RecentNote[]
  /** Null until they were counted. */
  noteCount: number | null
  openTasks: readonly TaskRow[]
  openTaskCount: number | null
  checklists: Checklists
  now: Date
  tz: string
}

/** One line of the page's long list. */
export type BodyItem =
  | { kind: 'label'; key: string; label: string }
  | { kind: 'note'; key: string; note: RecentNote }
  | { kind: 'task'; key: string; entry: CardRow }
  | { kind: 'door'; key: string; label: string; lens: FendleLens }

export type FendleLens = 'all' | 'notes' | 'tasks'

type LensRule = {
  label: string
  /** How many things it shows; null while nobody knows. */
  count(content: FendleContent): number | null
  /** What its count counts, where that isn't all there is. */
  counted?: string
  items(content: FendleContent): BodyItem[]
}

/** Notes go on for as long as one scrolls, so the tasks over them have to leave them some room. */
const TASKS_OVER_NOTES = 4

/**
 * What a fendle's page can be narrowed to, in the order of its chips. A kind of thing that gets a
 * list of its own gets a line here.
 */
const lenses: Record<FendleLens, LensRule> = {
  all: {
    label: 'All',
    count: ({ noteCount, openTaskCount }) =>
      noteCount === null || openTaskCount === null ? null : noteCount + openTaskCount,
    items: (content) => {
      const tasks = tasksOverNotes(content)
      const notes = noteItems(content)
      const needsLabel = tasks.length > 0 && notes.length > 0
      return [...tasks, ...(needsLabel ? [labelItem('Notes')] : []), ...notes]
    },
  },
  notes: { label: 'Notes', count: ({ noteCount }) => noteCount, items: noteItems },
  tasks: {
    label: 'Tasks',
    count: ({ openTaskCount }) => openTaskCount,
    counted: 'OPEN',
    items: ({ openTasks, ...days }) =>
      tasksByBand(openTasks, days).flatMap(({ label, entries }) => [
        labelItem(label),
        ...entries.map(taskItem),
      ]),
  },
}

export type LensChip = { lens: FendleLens; label: string; count: string | null }

/** The lenses that have something to show, and the chosen one. None where all is of one kind. */
export function lensChips(content: FendleContent, chosen: FendleLens): LensChip[] {
  const hasRows = ({ count, items }: LensRule) => (count(content) ?? items(content).length) > 0
  const shown = (Object.keys(lenses) as FendleLens[]).filter(
    (lens) => lens === 'all' || lens === chosen || hasRows(lenses[lens]),
  )
  if (shown.length < 3 && chosen === 'all') return []
  return shown.map((lens) => {
    const { label, counted, count } = lenses[lens]
    const n = count(content)
    const words = n === null ? null : [numberWords(n), counted].filter(Boolean).join(' ')
    return { lens, label, count: words }
  })
}

export function bodyItems(content: FendleContent, lens: FendleLens): BodyItem[] {
  return lenses[lens].items(content)
}

export function lensLabel(lens: FendleLens): string {
  return lenses[lens].label
}

function tasksOverNotes({ openTasks, openTaskCount, notes, ...days }: FendleContent): BodyItem[] {
  if (openTasks.length === 0) return []
  // Without their checklists, of which one alone can fill the screen.
  const entries = tasksByDay(openTasks, { ...days, checklists: null })
  const shown = entries.slice(0, TASKS_OVER_NOTES)
  const door = {
    kind: 'door',
    key: 'door:tasks',
    label: `All ${numberWords(openTaskCount ?? openTasks.length)} tasks`,
    lens: 'tasks',
  } as const
  return [
    labelItem('Tasks'),
    ...shown.map(taskItem),
    ...(shown.length < entries.length ? [door] : []),
  ]
}

function noteItems({ notes }: FendleContent): BodyItem[] {
  return notes.map((note) => ({ kind: 'note', key: `note:${note.id}`, note }))
}

function taskItem(entry: CardRow): BodyItem {
  return { kind: 'task', key: `task:${entry.row.task.id}`, entry }
}

function labelItem(label: string): BodyItem {
  return { kind: 'label', key: `label:${label}`, label }
}
