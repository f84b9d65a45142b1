import type { NoteId } from '@fendles/core/ids/recordId'
import { mergeUpdates } from '@fendles/core/note-document/mergeUpdates'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import type * as Y from 'yjs'
import { DELETED_HERE_PREFIX } from '../../schema/deletedHere'
import { note_text_docs, note_text_updates } from '../../schema/deviceTables'
import { withTicksOnTheirWay } from '../checklists/tickText'
import type { WriteContext } from '../runWrite'
import { holdsQueued, readNoteStanding } from './noteStanding'
import {
  documentOf,
  hasGaps,
  hasNewerDownload,
  readStoredDocument,
  type StoredDocument,
  textsOf,
} from './storedDocument'

type ChangedDocument = {
  document: Y.Doc
  /** Null when nothing changed. It has yet to be kept. */
  update: Uint8Array | null
  /** The document without what the server lacks. */
  confirmed: () => Uint8Array
  hasNewerDownload: boolean
}

/**
 * Changes a copy of a note's document. Null when it can't be changed now: it isn't here, or words are
 * on their way that it lacks. `shown` is the text that people see, which can have ticks that the
 * document is yet to get.
 */
export async function changeStoredDocument(
  ctx: WriteContext,
  noteId: NoteId,
  edit: (document: Y.Doc, shown: string) => void,
): Promise<ChangedDocument | null> {
  const note = await ctx.tx.get<{ content: string }>(
    Sql`SELECT content FROM items WHERE id = ? AND user_id = ? AND deleted_at IS NULL`,
    [noteId, ctx.userId],
  )
  if (!note) return null
  const stored = await readStoredDocument(ctx.tx, noteId)
  const document = wholeDocument(stored)
  if (!document) return null
  const shown = await withTicksOnTheirWay(ctx.tx, { noteId, text: textsOf(document).body })
  const standing = await readNoteStanding(ctx.tx, noteId)
  if (shown !== note.content || !holdsQueued(document, standing)) return null

  const changes: Uint8Array[] = []
  document.on('update', (change: Uint8Array) => changes.push(change))
  document.transact(() => edit(document, shown))
  return {
    document,
    update: changes.length > 0 ? mergeUpdates(changes) : null,
    confirmed: () => mergeUpdates(stored.confirmed),
    hasNewerDownload: hasNewerDownload(stored),
  }
}

function wholeDocument({ confirmed, updates }: StoredDocument): Y.Doc | null {
  if (confirmed.length === 0) return null
  try {
    const document = documentOf([...confirmed, ...updates.map(({ bytes }) => bytes)])
    return hasGaps(document) ? null : document
  } catch {
    return null
  }
}

export type NewUpdate = {
  noteId: NoteId
  id: string
  bytes: Uint8Array
  /** The document without what the server lacks. Stored if the stored one is missing or older. */
  confirmed: () => Uint8Array
  hasNewerDownload: boolean
}

/** Keeps what was written in a document until the server has it. */
export async function keepUpdate(
  ctx: WriteContext,
  { noteId, id, bytes, confirmed, hasNewerDownload }: NewUpdate,
): Promise<void> {
  const isStored = Sql`SELECT 1 FROM note_text_docs WHERE item_id = ?`
  // If a later download deletes the line of these words, only this copy still has the line.
  if (hasNewerDownload || !(await ctx.tx.get(isStored, [noteId]))) {
    await ctx.upsert(note_text_docs, { item_id: noteId, state: confirmed(), updated_at: ctx.now })
  }
  const update = { id, item_id: noteId, update_bytes: bytes, created_at: ctx.now }
  await ctx.insert(note_text_updates, update)
  // Deleted here once, it is back: these words count, whoever deletes it now.
  await ctx.tx.execute(
    Sql`DELETE FROM client_state WHERE name = ${quoteText(DELETED_HERE_PREFIX)} || ?1
      AND EXISTS (SELECT 1 FROM items WHERE id = ?1 AND deleted_at IS NULL)`,
    [noteId],
  )
}
