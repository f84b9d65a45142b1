import type { PlaceOnFendle } from '@fendles/client/reads/fendles/fendlePage'
import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import type { Checklists } from '@fendles/core/tasks/checklists/checklistLines'
import { tasksAsGiven, tasksByBand, tasksByDay } from '@fendles/core/tasks/lists/taskBands'
import { type CardRow, listRow } from '@fendles/core/tasks/lists/taskList'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { numberWording } from '@fendles/core/wording/count'

/** The first notes, tasks and places on a fendle, and how many it has in total. */
export type FendleContent = {
  notes: readonly RecentNote[]
  /** Null until the notes have been counted. */
  noteCount: number | null
  /** Other people's notes aren't in `notes`, because the page lists them separately. */
  othersNoteCount: number
  openTasks: readonly TaskRow[]
  openTaskCount: number | null
  doneTasks: readonly TaskRow[]
  places: readonly PlaceOnFendle[]
  placeCount: number | null
  /** The person has chosen a sort order, so the list of tasks isn't grouped by day. */
  hasOwnTaskOrder: boolean
  checklists: Checklists
  now: Date
  zone: string
}

export type BodyItem =
  | { kind: 'label'; key: string; label: string }
  | { kind: 'note'; key: string; note: RecentNote }
  | { kind: 'task'; key: string; entry: CardRow }
  | { kind: 'place'; key: string; place: PlaceOnFendle }
  | { kind: 'door'; key: string; label: string; lens: FendleLens }

export type FendleLens = 'all' | 'notes' | 'tasks' | 'places'

type LensRule = {
  label: string
  /** Null until the entries have been counted. */
  count(content: FendleContent): number | null
  /** Shown after the count to say what it includes, as in "3 OPEN". */
  counted?: string
  items(content: FendleContent): BodyItem[]
}

/** Limits on the tasks and places above the notes, so that the notes can be reached without much scrolling. */
const MAX_TASKS_ABOVE_NOTES = 4
const MAX_PLACES_ABOVE_NOTES = 2

/**
 * What a fendle's page can list: everything or only one kind, in the order of the chips. The chips
 * for other kinds, such as recipes, open another page instead.
 */
const lenses: Record<FendleLens, LensRule> = {
  all: {
    label: 'All',
    count: ({ noteCount, othersNoteCount, openTaskCount, placeCount }) =>
      noteCount === null || openTaskCount === null || placeCount === null
        ? null
        : noteCount + othersNoteCount + openTaskCount + placeCount,
    items: (content) => {
      const notes = noteItems(content)
      const above = [...tasksAboveNotes(content), ...placesAboveNotes(content)]
      if (above.length + notes.length === 0) return doneItems(content)
      const needsLabel = above.length > 0 && notes.length > 0
      return [...above, ...(needsLabel ? [labelItem('Notes')] : []), ...notes]
    },
  },
  notes: {
    label: 'Notes',
    count: ({ noteCount, othersNoteCount }) =>
      noteCount === null ? null : noteCount + othersNoteCount,
    items: noteItems,
  },
  tasks: {
    label: 'Tasks',
    count: ({ openTaskCount }) => openTaskCount,
    counted: 'OPEN',
    items: (content) => [...openTaskItems(content), ...doneItems(content)],
  },
  places: { label: 'Places', count: ({ placeCount }) => placeCount, items: placeItems },
}

type LensChip = { lens: FendleLens; label: string; count: string | null }

/** Empty if all entries are of the same kind and the person hasn't chosen a chip. */
export function lensChips(content: FendleContent, chosen: FendleLens): LensChip[] {
  const hasRows = (lens: FendleLens) =>
    lenses[lens].items(content).length > 0 || (lens === 'notes' && content.othersNoteCount > 0)
  const shown = (Object.keys(lenses) as FendleLens[]).filter(
    (lens) => lens === 'all' || lens === chosen || hasRows(lens),
  )
  if (shown.length < 3 && chosen === 'all') return []
  return shown.map((lens) => {
    const { label, counted, count } = lenses[lens]
    const n = count(content)
    const wording = n === null ? null : [numberWording(n), counted].filter(Boolean).join(' ')
    return { lens, label, count: wording }
  })
}

/** A fendle with only tasks has no "Tasks" chip, so "All" lists its tasks in full. */
export function lensToList(
  { noteCount, placeCount }: FendleContent,
  chosen: FendleLens,
): FendleLens {
  return chosen === 'all' && noteCount === 0 && placeCount === 0 ? 'tasks' : chosen
}

export function bodyItems(content: FendleContent, lens: FendleLens): BodyItem[] {
  return lenses[lens].items(content)
}

export function lensLabel(lens: FendleLens): string {
  return lenses[lens].label
}

function tasksAboveNotes({ openTasks, openTaskCount, ...days }: FendleContent): BodyItem[] {
  if (openTasks.length === 0) return []
  // Leave out checklist lines, because a single checklist could fill the screen.
  const entries = tasksByDay(openTasks, { ...days, checklists: null })
  const shown = entries.slice(0, MAX_TASKS_ABOVE_NOTES)
  const total = openTaskCount ?? openTasks.length
  return [
    labelItem('Tasks'),
    ...shown.map(taskItem),
    ...(shown.length < entries.length
      ? [doorItem('tasks', `All ${numberWording(total)} tasks`)]
      : []),
  ]
}

function placesAboveNotes(content: FendleContent): BodyItem[] {
  const { places, placeCount } = content
  if (places.length === 0) return []
  const total = placeCount ?? places.length
  const rows = placeItems(content)
  // Don't hide just one place behind a link, because the link takes as much space.
  const shown = total > MAX_PLACES_ABOVE_NOTES + 1 ? rows.slice(0, MAX_PLACES_ABOVE_NOTES) : rows
  return [
    labelItem('Places'),
    ...shown,
    ...(shown.length < total ? [doorItem('places', `All ${numberWording(total)} places`)] : []),
  ]
}

function openTaskItems({ openTasks, hasOwnTaskOrder, ...days }: FendleContent): BodyItem[] {
  if (hasOwnTaskOrder) return tasksAsGiven(openTasks, days).map(taskItem)
  return tasksByBand(openTasks, days).flatMap(({ label, entries }) => [
    labelItem(label),
    ...entries.map(taskItem),
  ])
}

function doneItems({ openTasks, openTaskCount, doneTasks }: FendleContent): BodyItem[] {
  const hasAllOpen = openTasks.length >= (openTaskCount ?? 0)
  if (doneTasks.length === 0 || !hasAllOpen) return []
  return [
    labelItem('Done'),
    ...doneTasks.map((task): BodyItem => {
      const entry: CardRow = { kind: 'row', row: listRow('done', task), shownLines: [] }
      // A task that is being ticked can be among the open ones too, so it needs another key.
      return { ...taskItem(entry), key: `done:${task.id}` }
    }),
  ]
}

function placeItems({ places }: FendleContent): BodyItem[] {
  return places.map((place) => ({ kind: 'place', key: `place:${place.id}`, place }))
}

function doorItem(lens: FendleLens, label: string): BodyItem {
  return { kind: 'door', key: `door:${lens}`, label, lens }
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
