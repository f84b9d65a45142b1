import type { BlockAnchor } from '../../blockAnchor'
import type { TaskState } from '../../tickPlan'
import type { BoxLine } from '../boxLine'
import type { ChecklistHeading } from '../checklistHeading'

export const HANDED_FIELDS = [
  'dueOn',
  'dueTime',
  'dueZone',
  'suggestAfter',
  'remind',
  'recurrence',
] as const

type HandedField = (typeof HANDED_FIELDS)[number]

/** What a task carries that a second one for the same place may hand over. */
export type Hold = Record<HandedField | 'name', string | null>

/** A task linked to the note, as the hand-over reads it. */
export type HandOverRow = {
  id: string
  /** Null for the task of a whole checklist. */
  parentId: string | null
  name: string
  state: TaskState
  anchor: BlockAnchor | null
  lineChar: string | null
  gone: boolean
  revivable: boolean
  /** It went into another task for the same place. */
  folded: boolean
  /** The person deleted the task and left its line. */
  heldByPerson: boolean
  removedWithTask: boolean
  /** The live subtasks that the store knows, linked to the note or not. */
  liveChildren: number
  values: Partial<Record<HandedField, string | null>>
}

export type LineEntry = { line: BoxLine; key: string | null }

export type ListEntry = {
  heading: ChecklistHeading | null
  name: string
  lines: LineEntry[]
  /** The character that the heading starts with, else the first line's. */
  listKey: string | null
  /** The id that every device gives the task of this list. */
  expectedTaskId: string | null
}

/** "key": the line still starts with the character that the row knows. */
export type LineMatch = { row: HandOverRow; how: 'key' | 'words' | 'revive' }

/** "held": the person deleted the list's task, and it gets no other one. */
export type ListDecision = { kind: 'kept'; row: HandOverRow; revive: boolean } | { kind: 'held' }

/**
 * "second_row": it goes into another task for the same place, and what is still under it goes
 * under that one.
 */
export type Removal =
  | { why: 'second_row'; id: string; into: string; isTask: boolean; handOver?: Partial<Hold> }
  | { why: 'line_gone'; id: string; isTask: boolean }

/** The row's line now starts with another character. */
export type KeyChange = { id: string; lineChar: string }

export const isLive = (row: HandOverRow) => !row.gone
export const isListLevel = (row: HandOverRow) => row.parentId === null
export const isRevivable = (row: HandOverRow) =>
  row.gone && row.revivable && !row.folded && !row.heldByPerson
export const isHeld = (row: HandOverRow) => row.gone && row.heldByPerson && !row.folded
