import type { SavedNote } from '@fendles/client/reads/notes/savedNotes'
import { DAY_MS, dayKeyInZone } from '@fendles/core/dates/zones'
import { type FendleIndex, pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { NoteId } from '@fendles/core/ids/recordId'
import { UNDO_WINDOW_MS } from '@fendles/core/limits/limits'
import { localDayOf, type TaskDay } from '@fendles/core/tasks/taskDay'
import { receipt } from '@fendles/core/wording/receipt'
import { taskDayWording } from '../../tasks/day/taskDayWording'
import { hasFilingFailed, isBeingFiled } from '../progress/filingState'
import { type SaveReceiptRecord, savedTextHash } from './saveReceiptRecord'

/** What Home says about the last saved notes. */
export type SaveReceipt = {
  /** The notes that still exist. */
  noteIds: NoteId[]
  wording: string
}

type Library = { notes: readonly SavedNote[]; fendles: FendleIndex }
/** `canFile` is whether the server can be reached and may file notes. */
type Context = { now: Date; zone: string; canFile: boolean }

/** Null after `saveReceiptEnd`, if a note was edited, or if all notes were deleted. */
export function saveReceipt(
  record: SaveReceiptRecord,
  { notes, fendles }: Library,
  context: Context,
): SaveReceipt | null {
  const isEdited = notes.some(({ id, content }) => savedTextHash(content) !== record.textHashes[id])
  if (notes.length === 0 || isEdited || context.now.getTime() >= saveReceiptEnd(record)) return null
  const [first] = notes
  const task = notes.length === 1 && first?.typedTask
  return {
    noteIds: notes.map(({ id }) => id),
    wording: task ? taskWording(task, context) : noteWording(notes, fendles, context),
  }
}

export function saveReceiptEnd({
  savedAt,
  shownAt,
}: Pick<SaveReceiptRecord, 'savedAt' | 'shownAt'>): number {
  return shownAt === undefined ? Date.parse(savedAt) + DAY_MS : Date.parse(shownAt) + UNDO_WINDOW_MS
}

function taskWording(task: TaskDay, { now, zone }: Context): string {
  const day = taskDayWording(localDayOf(task, zone), dayKeyInZone(now, zone))
  return day ? `Saved · a task for ${day}` : 'Saved · a task'
}

function noteWording(notes: readonly SavedNote[], fendles: FendleIndex, context: Context): string {
  const count = notes.length === 1 ? undefined : { n: notes.length, noun: 'note' }
  const [fendle, ...others] = new Set(notes.flatMap(({ fendleIds }) => fendleIds))
  if (fendle === undefined)
    return `${receipt({ did: 'Saved', count })} — ${unfiledWording(notes, context)}`
  const path = pathToFendle(fendles, fendle).map(({ name }) => name)
  const to = others.length > 0 ? `${others.length + 1} fendles` : path.join(' / ')
  return receipt({ did: 'Saved', count, to })
}

function unfiledWording(notes: readonly SavedNote[], { now, canFile }: Context): string {
  const isFiling = notes.some((note) =>
    isBeingFiled({ ...note, begunAt: note.createdAt }, now.getTime()),
  )
  if (isFiling && canFile) return 'filing'
  return notes.some(hasFilingFailed) ? 'couldn’t file' : 'unfiled'
}
