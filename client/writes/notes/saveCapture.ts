import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { inSavepoint } from '../../database/inSavepoint'
import { JSON_LIST_SQL, readOnce } from '../../reads/makeRead'
import { everyFendleRead, takesNotes } from '../../reads/sharing/everyFendle'
import { checklistForNewNote } from '../checklists/typedLines'
import { type TypedTask, writeTypedTask } from '../checklists/typedTask'
import { addFile } from '../files/addFile'
import { saveRecording } from '../recordings/saveRecording'
import type { WriteContext } from '../runWrite'
import { writeLink } from '../things/thingLinks'
import { canonicalFendleIds } from './canonicalFendles'
import { makeNote } from './makeNote'
import {
  filesOf,
  noteFromTexts,
  readUnfinishedNote,
  removeUnfinishedNote,
  type UnfinishedNote,
} from './unfinishedNote'

export type NoteTask = Omit<TypedTask, 'noteId' | 'content'>

type SavedWith = {
  task?: NoteTask | null
  /** Called if creating tasks for the note's checklists failed. The note is saved anyway. */
  onTasksFailed(error: unknown): void
}

type Capture = SavedWith & { noteId: NoteId }

/** Saves the unsaved note to the library. Returns false if that has already happened. */
export async function saveCapture(
  ctx: WriteContext,
  { noteId, ...savedWith }: Capture,
): Promise<boolean> {
  if (await ctx.tx.get(Sql`SELECT 1 FROM items WHERE id = ?`, [noteId])) return false
  const unfinished = await readUnfinishedNote(ctx.tx)
  if (unfinished?.noteId !== noteId) throw new Error('Write something or add a file first.')
  await makeNoteOfDraft(ctx, unfinished, savedWith)
  await removeUnfinishedNote(ctx, noteId)
  return true
}

export async function makeNoteOfDraft(
  ctx: WriteContext,
  draft: UnfinishedNote,
  { task, onTasksFailed }: SavedWith,
): Promise<void> {
  const { noteId } = draft
  const note = noteFromTexts(draft)
  const fendles = await fileableFendleIds(ctx, draft.choice.fendleIds)
  await makeNote(ctx, { id: noteId, ...note, fendles })
  for (const thingId of await liveThingIds(ctx, draft.choice.thingIds)) {
    await writeLink(ctx, { noteId, thingId })
  }
  for (const file of filesOf(draft)) await addFile(ctx, { ...file, noteId })
  for (const recording of draft.recordings) await saveRecording(ctx, { ...recording, noteId })
  if (task) await writeTypedTask(ctx, { ...task, noteId, content: note.content })
  await inSavepoint(ctx.tx, () => checklistForNewNote(ctx, noteId)).catch(onTasksFailed)
}

/** Leaves out things that were deleted in the meantime, so that the note can still be saved. */
async function liveThingIds({ tx }: WriteContext, chosen: readonly ThingId[]): Promise<ThingId[]> {
  const things = await tx.getAll<{ id: ThingId }>(
    Sql`SELECT id FROM entities WHERE deleted_at IS NULL AND id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(chosen)],
  )
  return things.map(({ id }) => id)
}

/**
 * Leaves out fendles that were deleted since, or that take no more notes from the person, because a draft may wait for
 * days. The composer no longer shows these, so the person may think that nobody else will see the note.
 */
async function fileableFendleIds(
  { tx }: WriteContext,
  chosen: readonly FendleId[],
): Promise<FendleId[]> {
  const keptIds = await canonicalFendleIds(tx, chosen)
  const fileableIds = new Set(
    (await readOnce(tx, everyFendleRead())).filter(takesNotes).map(({ id }) => id),
  )
  return chosen.flatMap((id) => {
    const keptId = keptIds.get(id) ?? id
    return fileableIds.has(id) || fileableIds.has(keptId) ? keptId : []
  })
}
