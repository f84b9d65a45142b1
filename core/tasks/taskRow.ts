import type { NoteId, ThingId } from '../ids/recordId'
import { displayTitleOf } from '../note-titles/displayTitle'
import { groceryIngredientArt, type IngredientArtId } from '../recipes/artwork/paintings'
import { readTaskOrigin, type TaskOrigin } from './taskOrigin'
import type { TaskState } from './tickPlan'

type TaskFields = {
  id: ThingId
  parentTaskId: ThingId | null
  text: string
  stateAt: string | null
  dueOn: string | null
  dueTime: string | null
  dueZone: string | null
  recurrence: string | null
  sortKey: string | null
  createdAt: string
  updatedAt: string
}

type NoteTaskFields = TaskFields & {
  parentName: string | null
  noteId: NoteId
  anchorStart: number | null
  anchorEnd: number | null
  anchorHash: string | null
  anchorText: string | null
  /** When to suggest the task again, if the person chose "Not now". */
  suggestAfter: string | null
  noteCreatedAt: string
}

type StoredFields = {
  state: string | null
  origin: string | null
  /** An object, or its JSON text. */
  ingredientAttributes: unknown
  /** The person's own order in lists of tasks. `sortKey` orders the lines of a checklist. */
  listSortKey?: string | null
}

export type TaskReadRow = NoteTaskFields &
  StoredFields & {
    parentState: string | null
    noteTitle: string | null
    noteContent: string | null
    noteSourceUrl: string | null
    noteEnrichment: unknown
    noteRecordedMs: number | null
    typedTask: unknown
  }

export type TaskRow = NoteTaskFields & {
  state: TaskState
  origin: TaskOrigin | null
  listSortKey: string | null
  parentDone?: true
  noteTitle: string
  /** The note consists only of this task. */
  typedTask: boolean
  ingredientArt?: IngredientArtId
}

export type SubtaskReadRow = TaskFields & StoredFields & { inNote: unknown }

/** `inNote` means that the subtask has a checkbox in the note's text. */
export type Subtask = Omit<SubtaskReadRow, 'state' | 'origin' | 'inNote'> & {
  parentTaskId: ThingId
  state: TaskState
  origin: TaskOrigin | null
  inNote: boolean
  ingredientArt?: IngredientArtId
}

export function taskRowFromRead(row: TaskReadRow): TaskRow {
  const isUnderDoneTask = row.parentTaskId !== null && row.parentState === 'done'
  return {
    ...artOf(row),
    ...(isUnderDoneTask && { parentDone: true }),
    id: row.id,
    parentTaskId: row.parentTaskId,
    parentName: row.parentName,
    text: row.text,
    noteId: row.noteId,
    anchorStart: row.anchorStart,
    anchorEnd: row.anchorEnd,
    anchorHash: row.anchorHash,
    anchorText: row.anchorText,
    state: stateOf(row),
    stateAt: row.stateAt,
    dueOn: row.dueOn,
    dueTime: row.dueTime,
    dueZone: row.dueZone,
    origin: readTaskOrigin(row.origin),
    sortKey: row.sortKey,
    listSortKey: row.listSortKey ?? null,
    suggestAfter: row.suggestAfter,
    createdAt: row.createdAt,
    updatedAt: row.updatedAt,
    noteCreatedAt: row.noteCreatedAt,
    // Computed on demand: with thousands of rows, most of the time went into titles that nobody saw.
    get noteTitle() {
      return noteTitleOf(row)
    },
    typedTask: Number(row.typedTask) === 1,
    recurrence: row.recurrence,
  }
}

function noteTitleOf(row: TaskReadRow): string {
  return displayTitleOf({
    title: row.noteTitle,
    content: row.noteContent,
    sourceUrl: row.noteSourceUrl,
    enrichment: row.noteEnrichment,
    recordedMs: row.noteRecordedMs,
  })
}

export function subtaskFromRead(row: SubtaskReadRow, parentId: ThingId): Subtask {
  return {
    ...row,
    ...artOf(row),
    parentTaskId: row.parentTaskId ?? parentId,
    state: stateOf(row),
    origin: readTaskOrigin(row.origin),
    inNote: Boolean(row.inNote),
  }
}

function stateOf({ state }: StoredFields): TaskState {
  return state === 'done' ? 'done' : 'open'
}

function artOf(row: StoredFields & TaskFields): { ingredientArt?: IngredientArtId } {
  const ingredientArt = groceryIngredientArt(row.ingredientAttributes, row.text)
  return ingredientArt ? { ingredientArt } : {}
}
