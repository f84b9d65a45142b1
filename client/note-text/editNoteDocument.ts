import * as Y from 'yjs'
import { withTicksOnTheirWay } from '../tasks/tickText'
import type { WriteContext } from '../writes/runWrite'
import { saveTypedUpdate } from './documentWrites'
import { holdsQueued, readNotePlace } from './notePlace'
import {
  documentOf,
  hasGaps,
  type NoteWords,
  readStoredDocument,
  type StoredDocument,
  wordsOf,
} from './storedDocument'

/**
 * Changes the words of a note that may also be open, and gives them as they are then. Null when its
 * document can't be changed now: it isn't here, or words are on their way that it lacks. `shown` is
 * the text that people see, which can have ticks that the document is yet to get.
 */
export async function editNoteDocument(
  ctx: WriteContext,
  noteId: string,
  edit: (document: Y.Doc, shown: string) => void,
): Promise<NoteWords | null> {
  const note = await ctx.tx.get<{ content: string }>(
    'SELECT content FROM items WHERE id = ? AND user_id = ? AND deleted_at IS NULL',
    [noteId, ctx.userId],
  )
  if (!note) return null
  const stored = await readStoredDocument(ctx.tx, noteId)
  const document = wholeDocument(stored)
  if (!document) return null
  try {
    const shown = await withTicksOnTheirWay(ctx.tx, { noteId, text: wordsOf(document).body })
    const place = await readNotePlace(ctx.tx, noteId)
    if (shown !== note.content || !holdsQueued(document, place)) return null

    const changes: Uint8Array[] = []
    document.on('update', (change: Uint8Array) => changes.push(change))
    document.transact(() => edit(document, shown))
    if (changes.length > 0) {
      await saveTypedUpdate(ctx, {
        noteId,
        id: ctx.newId(),
        bytes: Y.mergeUpdates(changes),
        document,
        confirmed: () => Y.mergeUpdates(stored.confirmed),
        onTasksFailed(error) {
          throw error
        },
      })
    }
    return wordsOf(document)
  } finally {
    document.destroy()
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
