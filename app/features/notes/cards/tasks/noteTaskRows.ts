import type { SubNote } from '@fendles/client/reads/notes/subNotes'
import { doneWording } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { readAnchor, resolveBlockAnchor } from '@fendles/core/tasks/blockAnchor'
import { type Checklists, checklistLines } from '@fendles/core/tasks/checklists/checklistLines'
import { parseChecklists } from '@fendles/core/tasks/checklists/checklists'
import { type ListRow, listRow } from '@fendles/core/tasks/lists/taskList'
import { byKey } from '@fendles/core/tasks/lists/taskOrder'
import { livedDayOf } from '@fendles/core/tasks/livedDay'
import { type RowWording, rowDayWording } from '@fendles/core/tasks/rowDayWording'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'
import { isStaleFind } from '@fendles/core/tasks/staleFind'
import { dayFromOldFields } from '@fendles/core/tasks/taskDay'
import type { TaskRow } from '@fendles/core/tasks/taskRow'

type NoteTaskRow = TaskOnNote | SubNoteRow

export type TaskOnNote = {
  kind: 'task'
  listRow: ListRow
  /** The task's words in the note. Null if the note doesn't contain them. */
  range: CharRange | null
  /** Some boxes of the task's checklist are ticked, so they can all be cleared. */
  canReset: boolean
}

export type SubNoteRow = {
  kind: 'note'
  noteId: NoteId
  title: string
  done: boolean
  right: RowWording | null
}

type NoteTaskInput = {
  /** In the order of the note's text. */
  tasks: readonly TaskRow[]
  subNotes: readonly SubNote[]
  checklists: Checklists
  noteContent: string
  now: Date
  zone: string
}

/** Sorts open tasks first, by the person's own order and then by day. */
export function noteTaskRows({ tasks, subNotes, ...context }: NoteTaskInput): NoteTaskRow[] {
  const { zone } = context
  const rows = [
    ...tasks.map((task) => ({ ...orderAmongOpen(task, zone), row: taskOnNote(task, context) })),
    ...subNotes.map((note) => ({ ...LAST, row: subNoteRow(note, context) })),
  ]
  const open = rows.filter(({ row }) => !isDone(row))
  open.sort((a, b) => byKey(a.sortKey, b.sortKey) || a.order - b.order)
  return [...open, ...rows.filter(({ row }) => isDone(row))].map(({ row }) => row)
}

export function isDone(row: NoteTaskRow): boolean {
  return row.kind === 'note' ? row.done : row.listRow.kind === 'done'
}

/** The id of the card's only row, if that is a checklist. It starts unfolded, because a heading alone says little. */
export function onlyChecklistOf(rows: readonly NoteTaskRow[]): string | null {
  const [row, ...others] = rows
  const isList = others.length === 0 && row?.kind === 'task' && row.listRow.checklist !== null
  return isList ? row.listRow.task.id : null
}

const LAST = { sortKey: null, order: Number.MAX_VALUE }

function orderAmongOpen(task: TaskRow, zone: string) {
  return { sortKey: task.sortKey, order: livedDayOf(task, zone)?.order ?? LAST.order }
}

type Context = Pick<NoteTaskInput, 'checklists' | 'noteContent' | 'now' | 'zone'>

function taskOnNote(task: TaskRow, { checklists, noteContent, now, zone }: Context): TaskOnNote {
  const todayKey = dayKeyInZone(now, zone)
  const subtasks = checklists.get(task.id) ?? []
  const hasBoxes = subtasks.some(({ inNote }) => inNote)
  const done = task.state === 'done'
  const day = done ? null : livedDayOf(task, zone)
  // On a narrow phone, a checklist's row has room for its progress but not for when it was done.
  const doneWhen = subtasks.length > 0 ? null : quiet(doneWording(task.stateAt, now, zone))
  const row = listRow(done ? 'done' : 'open', task, {
    dayKey: day?.key,
    right: done ? doneWhen : day && openDayWording(task, rowDayWording(day, todayKey)),
    underNote: true,
  })
  return {
    kind: 'task',
    listRow: { ...row, checklist: checklistLines(subtasks, { cardDay: null, todayKey, zone }) },
    range: rangeOfTask(task, noteContent, hasBoxes),
    canReset: hasBoxes && (done || subtasks.some(({ state }) => state === 'done')),
  }
}

/**
 * If AI found the task long after the note was written, or long after the task was due, its day
 * isn't marked as overdue.
 */
function openDayWording(task: TaskRow, wording: RowWording | null): RowWording | null {
  return wording && isStaleFind(task, { createdAt: task.noteCreatedAt })
    ? quiet(wording.text)
    : wording
}

function quiet(text: string): RowWording {
  return { text, tone: 'quiet' }
}

function rangeOfTask(task: TaskRow, text: string, hasBoxes: boolean): CharRange | null {
  const anchor = readAnchor(task)
  if (anchor) {
    const { start, end, state } = resolveBlockAnchor(text, anchor)
    return state === 'drifted' ? null : { start, end }
  }
  // A checklist without a heading has no words of its own in the note, so return its first line.
  const list = hasBoxes ? parseChecklists(text).find(({ heading }) => heading === null) : undefined
  const first = list?.lines[0]
  return first ? { start: first.wordsStart, end: first.wordsEnd } : null
}

function subNoteRow(note: SubNote, { now, zone }: Context): SubNoteRow {
  const done = note.status === 'done'
  // Notes store their date only in columns that tasks no longer use.
  const day = livedDayOf(dayFromOldFields(note, zone), zone)
  const dayWording = day && rowDayWording(day, dayKeyInZone(now, zone))
  const wording = done ? doneWording(null, now, zone) : dayWording?.text
  return {
    kind: 'note',
    noteId: note.id,
    title: displayTitleOf(note),
    done,
    right: wording ? quiet(wording) : null,
  }
}
