import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { NoteTexts } from '../../writes/note-document/storedDocument'
import { makeNote } from '../../writes/notes/makeNote'
import { noteFromTexts } from '../../writes/notes/unfinishedNote'
import type { WriteContext } from '../../writes/runWrite'
import type { WritableLibrary } from '../../writes/writableLibrary'
import { dropRefused, sendRefusedAgain } from './sendRefusedAgain'

export type Recovery = {
  client: Pick<WritableLibrary, 'write'>
  recipeId: ThingId
  /** Sends and downloads all changes, so that the decision is based on the server's current state. */
  sync(): Promise<{ kind: 'updated' | 'unsent_left' | 'offline' | 'not_answering' }>
}

export class NeedsConnectionError extends Error {
  override name = 'NeedsConnectionError'
  override message = 'The recipe could not be checked. Try again when online.'
}

export class CatchingUpError extends Error {
  override name = 'CatchingUpError'
  override message = 'The server is still catching up. Try again in a moment.'
}

export async function tryAgain(recovery: Recovery): Promise<void> {
  await syncFirst(recovery)
  await recovery.client.write(sendRefusedAgain, recovery.recipeId)
}

/** Keeps the recipe as the server has it, and drops the refused changes. */
export async function keepSaved(recovery: Recovery): Promise<void> {
  await syncFirst(recovery)
  await recovery.client.write(dropRefused, recovery.recipeId)
}

export async function keepMineAsCopy(recovery: Recovery, texts: NoteTexts): Promise<NoteId> {
  await syncFirst(recovery)
  return recovery.client.write(makeCopy, { recipeId: recovery.recipeId, texts })
}

async function makeCopy(
  ctx: WriteContext,
  { recipeId, texts }: { recipeId: ThingId; texts: NoteTexts },
): Promise<NoteId> {
  const { id } = await makeNote(ctx, noteFromTexts(texts))
  await dropRefused(ctx, recipeId)
  return id
}

/**
 * Sends all unsent changes. If they build on refused changes, the server refuses them too, and the
 * person decides about all of them at once.
 */
async function syncFirst({ sync }: Recovery): Promise<void> {
  const { kind } = await sync()
  if (kind === 'offline') throw new NeedsConnectionError()
  if (kind === 'not_answering') throw new CatchingUpError()
}
