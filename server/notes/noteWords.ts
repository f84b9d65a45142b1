import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { SERVER_CLIENT_IDS } from '@fendles/core/note-document/writerIds'
import { notes } from '@fendles/core/schema/notes'
import type { RowChanges, StoredRow } from '@fendles/core/schema/rowTypes'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import * as Y from 'yjs'
import { linkOfNewWords } from '../sources/linkOfNote'
import type { AccountRows } from '../storage/accountRows'
import { note_documents } from '../storage/serverTables'

type Note = StoredRow<typeof notes>

type WordChange<Result> = {
  now: string
  change(document: Y.Doc): Result
  /**
   * What else changes in the note's row, which then gets the new words at once. Without it the row
   * follows when the typing pauses, so that devices don't get the whole note with every burst.
   */
  row?: RowChanges<typeof notes>
}

/**
 * Every change of a note's words goes through here, whoever makes it: typing, whole texts, or the
 * server itself. If the change throws, the note stays as it was.
 */
export function changeWords<Result>(
  rows: AccountRows,
  note: Note,
  { now, change, row }: WordChange<Result>,
): Result {
  const stored = rows.find(note_documents, note.id)
  const document = readDocument(stored?.state ?? initialNoteState(wordsOfRow(note)))
  let isChanged = !stored
  document.on('update', () => {
    isChanged = true
  })
  try {
    // Unless the document is ahead, the row's words count, however they came there.
    if (stored && stored.row_behind_since === null) {
      writeWords(document, 'old-build', editsTo(document, wordsOfRow(note)))
    }
    const result = change(document)
    if (isChanged) {
      rows.save(note_documents, {
        id: note.id,
        state: Y.encodeStateAsUpdate(document),
        revision: (stored?.revision ?? 0) + 1,
        row_behind_since: row ? null : now,
        download_behind_since: now,
        tasks_behind_since: now,
        reading_behind_since: now,
      })
    }
    if (row) rows.update(notes, note.id, { ...rowWords(note, document), ...row })
    return result
  } finally {
    document.destroy()
  }
}

/** The note with its words as they are now, deleted or not. */
export function currentNote(rows: AccountRows, id: string, now: string): Note | undefined {
  const note = rows.find(notes, id)
  const [ahead] = rows.where(note_documents, '"id" = ? AND "row_behind_since" IS NOT NULL', id)
  if (!note || !ahead) return note
  const changedAt = ahead.row_behind_since ?? now
  const document = readDocument(ahead.state)
  const words = rowWords(note, document)
  document.destroy()
  rows.update(note_documents, id, { row_behind_since: null })
  if (words.title !== undefined || words.content !== undefined) {
    rows.update(notes, id, {
      ...words,
      client_updated_at: note.client_updated_at > changedAt ? undefined : changedAt,
      updated_at: now,
    })
  }
  return rows.find(notes, id)
}

type Writer = keyof typeof SERVER_CLIENT_IDS

/** Changes the words of a note, given as `currentNote` has it, and with them the rest of its row. */
export function writeNote(
  { rows, now }: { rows: AccountRows; now: string },
  note: Note,
  {
    title = note.title,
    body,
    writer = 'old-build',
    row,
  }: {
    title?: string | null
    body: readonly TextEdit[]
    writer?: Writer
    row: RowChanges<typeof notes>
  },
): void {
  const edits = { title: diffToEdits(note.title ?? '', title ?? ''), body }
  changeWords(rows, note, { now, row, change: (document) => writeWords(document, writer, edits) })
}

type WordEdits = { title: readonly TextEdit[]; body: readonly TextEdit[] }

export function writeWords(document: Y.Doc, writer: Writer, edits: WordEdits): void {
  document.clientID = SERVER_CLIENT_IDS[writer]
  document.transact(() => {
    for (const root of ['title', 'body'] as const) {
      const text = document.getText(root)
      // From the end, so that no edit moves the place of the next one.
      for (const { from, to, insert } of edits[root].toReversed()) {
        text.delete(from, to - from)
        text.insert(from, insert)
      }
    }
  })
}

function editsTo(document: Y.Doc, { title, body }: Words): WordEdits {
  return {
    title: diffToEdits(document.getText('title').toString(), title),
    body: diffToEdits(document.getText('body').toString(), body),
  }
}

type Words = { title: string; body: string }

function wordsOfRow({ title, content }: Note): Words {
  return { title: title ?? '', body: content }
}

/** Only what differs from the row. */
function rowWords(note: Note, document: Y.Doc): RowChanges<typeof notes> {
  const title = document.getText('title').toString()
  const content = document.getText('body').toString()
  return {
    ...(title !== (note.title ?? '') && {
      title: title || null,
      title_source: title ? 'user' : null,
    }),
    ...(content !== note.content && { content, ...linkOfNewWords(note, content) }),
  }
}

export function readDocument(state: Uint8Array): Y.Doc {
  // Only documents that travel need a name of their own, and drawing one takes time.
  const document = new Y.Doc({ guid: 'note' })
  Y.applyUpdate(document, state)
  return document
}
