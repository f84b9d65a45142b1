import type { NoteId } from '@fendles/core/ids/recordId'
import { base64OfBytes } from '@fendles/core/values/base64'
import * as Y from 'yjs'
import { z } from 'zod'
import {
  readDeviceStatesWithPrefix,
  removeClientState,
  writeClientState,
} from '../database/clientState'
import type { LibraryReader } from '../database/port'
import { checklistForNewNote } from '../writes/checklists/typedLines'
import { showTexts } from '../writes/note-document/documentWrites'
import { documentOf, readStoredDocument, textsOf } from '../writes/note-document/storedDocument'
import { makeNote } from '../writes/notes/makeNote'
import type { WriteContext } from '../writes/runWrite'
import { ownTextIn } from './ownText'

const keptTextSchema = z.object({
  id: z.string(),
  noteId: z.string(),
  reason: z.enum(['access_revoked', 'read_only', 'sharing_paused']),
  title: z.string(),
  /** What the person had typed. */
  body: z.string(),
  /** The whole document with it, as base64. */
  state: z.string(),
  createdAt: z.string(),
})

/**
 * Words that a person typed in a shared note and may not send any more. They are nowhere else, so
 * they stay until the person decides.
 */
export type KeptText = z.infer<typeof keptTextSchema>
export type KeptReason = KeptText['reason']

const prefixOf = (userId: string, noteId: string) => `note-text-recovery:${userId}:${noteId}:`

/** Takes what waits for the server out of a note, and keeps it for the person. */
export async function keepUnsendableText(
  ctx: WriteContext,
  noteId: NoteId,
  reason: KeptReason,
): Promise<void> {
  const { confirmed, updates } = await readStoredDocument(ctx.tx, noteId)
  if (updates.length === 0) return
  const typed = updates.map(({ bytes }) => bytes)
  const document = documentOf([...confirmed, ...typed])
  const kept: KeptText = {
    id: ctx.newId(),
    noteId,
    reason,
    title: textsOf(document).title,
    body: ownTextIn(document.getText('body'), typed),
    state: base64OfBytes(Y.encodeStateAsUpdate(document)),
    createdAt: ctx.now,
  }
  document.destroy()
  await writeClientState(ctx.tx, prefixOf(ctx.userId, noteId) + kept.id, JSON.stringify(kept))
  await ctx.tx.execute('DELETE FROM note_text_updates WHERE item_id = ?', [noteId])
  await showTexts(ctx, noteId, textsOf(documentOf(confirmed)))
}

/** The oldest first. */
export async function readKeptTexts(
  db: LibraryReader,
  userId: string,
  noteId: string,
): Promise<KeptText[]> {
  const records = await readDeviceStatesWithPrefix(db, prefixOf(userId, noteId))
  return [...records.keys()]
    .sort()
    .map((name) => keptTextSchema.parse(JSON.parse(records.get(name) ?? '')))
}

function discardKeptText(ctx: WriteContext, { noteId, id }: KeptText): Promise<void> {
  return removeClientState(ctx.tx, prefixOf(ctx.userId, noteId) + id)
}

/** Makes a note of the person's own from them. */
export async function keepTextAsOwnNote(ctx: WriteContext, kept: KeptText): Promise<string> {
  const { id } = await makeNote(ctx, { title: kept.title || null, content: kept.body })
  await checklistForNewNote(ctx, id)
  await discardKeptText(ctx, kept)
  return id
}
