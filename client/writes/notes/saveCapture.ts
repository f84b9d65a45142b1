import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { inSavepoint } from '../../database/inSavepoint'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { checklistForNewNote } from '../checklists/typedLines'
import { type TypedTask, writeTypedTask } from '../checklists/typedTask'
import { addFile } from '../files/addFile'
import { saveRecording } from '../recordings/saveRecording'
import type { WriteContext } from '../runWrite'
import { writeLink } from '../things/thingLinks'
import { keptFendleIds } from './keptFendles'
import { makeNote } from './makeNote'
import {
  filesOf,
  noteFromTexts,
  readUnfinishedNote,
  removeUnfinishedNote,
  type UnfinishedNote,
} from './unfinishedNote'

/** What a note that is meant as a task is saved with. */
export type NoteTask = Omit<TypedTask, 'noteId' | 'content'>

type SavedWith = {
  task?: NoteTask | null
  /** The note is saved whatever becomes of the tasks in it. */
  onTasksFailed(error: unknown): void
}

export type Capture = SavedWith & { noteId: NoteId }

/** Makes the unfinished note one of the library. False when it was saved before. */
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
  const fendles = await withoutDeleted(ctx, draft.choice.fendleIds)
  await makeNote(ctx, { id: noteId, ...note, fendles })
  for (const thingId of await liveThingIds(ctx, draft.choice.thingIds)) {
    await writeLink(ctx, { noteId, thingId })
  }
  for (const file of filesOf(draft)) await addFile(ctx, { ...file, noteId })
  for (const recording of draft.recordings) await saveRecording(ctx, { ...recording, noteId })
  if (task) await writeTypedTask(ctx, { ...task, noteId, content: note.content })
  await inSavepoint(ctx.tx, () => checklistForNewNote(ctx, noteId)).catch(onTasksFailed)
}

/** One that was deleted meanwhile must not keep the note from being saved either. */
async function liveThingIds({ tx }: WriteContext, chosen: readonly ThingId[]): Promise<ThingId[]> {
  const things = await tx.getAll<{ id: ThingId }>(
    Sql`SELECT id FROM entities WHERE deleted_at IS NULL AND id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(chosen)],
  )
  return things.map(({ id }) => id)
}

/**
 * A draft may wait for days, and the person may have deleted its fendle. Where another person's fendle
 * takes no notes any more, the server says so, and the writer hears that the note isn't there.
 */
async function withoutDeleted({ tx }: WriteContext, chosen: readonly FendleId[]) {
  const keptIds = await keptFendleIds(tx, chosen)
  const ids = chosen.map((id) => keptIds.get(id) ?? id)
  const deleted = await tx.getAll<{ id: FendleId }>(
    Sql`SELECT id FROM categories WHERE deleted_at IS NOT NULL AND id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(ids)],
  )
  return ids.filter((id) => !deleted.some((fendle) => fendle.id === id))
}
