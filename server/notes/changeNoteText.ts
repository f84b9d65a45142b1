import type { NoteId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { SERVER_CLIENT_IDS } from '@fendles/core/note-document/writerIds'
import { notes } from '@fendles/core/schema/notes'
import type { RowChanges, StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import * as Y from 'yjs'
import { linkOfNewText } from '../sources/linkOfNote'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { note_documents } from '../storage/serverTables'
import { keepOpen, openDocument } from './openDocuments'

type Note = StoredRow<typeof notes>

type TextChange<Result> = {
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
export function changeNoteText<Result>(
  rows: AccountRows,
  note: Note,
  { now, change, row }: TextChange<Result>,
): Result {
  const stored = rows.find(note_documents, note.id)
  let state = stored?.state ?? initialNoteState(textsOfRow(note))
  const document = openDocument(state)
  let isChanged = !stored
  const onUpdate = () => {
    isChanged = true
  }
  document.on('update', onUpdate)
  // Unless the document is ahead, the row's words count, however they came there.
  if (stored && stored.row_behind_since === null) {
    writeTexts(document, 'old-build', editsTo(document, textsOfRow(note)))
  }
  const result = change(document)
  document.off('update', onUpdate)
  if (isChanged) {
    state = Y.encodeStateAsUpdate(document)
    rows.save(note_documents, {
      id: note.id,
      state,
      revision: (stored?.revision ?? 0) + 1,
      row_behind_since: row ? null : now,
      download_behind_since: now,
      tasks_behind_since: now,
      reading_behind_since: now,
    })
  }
  if (row) rows.update(notes, note.id, { ...rowTexts(note, document), ...row })
  keepOpen(document, state)
  return result
}

/** The note with its words as they are now, deleted or not. */
export function currentNote(rows: AccountRows, id: string, now: string): Note | undefined {
  const note = rows.find(notes, id)
  const [ahead] = rows.where(note_documents, Sql`"id" = ? AND "row_behind_since" IS NOT NULL`, id)
  if (!note || !ahead) return note
  const changedAt = ahead.row_behind_since ?? now
  const document = openDocument(ahead.state)
  const texts = rowTexts(note, document)
  keepOpen(document, ahead.state)
  rows.update(note_documents, id, { row_behind_since: null })
  if (texts.title !== undefined || texts.content !== undefined) {
    rows.update(notes, id, {
      ...texts,
      client_updated_at: note.client_updated_at > changedAt ? undefined : changedAt,
      updated_at: now,
    })
  }
  return rows.find(notes, id)
}

/** The words of those notes whose rows have yet to follow. Nothing is written, so a full disk is no trouble. */
export function wordsAheadOfRows(
  rows: AccountRows,
  ids: readonly NoteId[],
): Map<NoteId, Pick<Note, 'title' | 'content'>> {
  const isAhead = Sql`"id" ${IS_ONE_OF_SQL} AND "row_behind_since" IS NOT NULL`
  const ahead = rows.where(note_documents, isAhead, JSON.stringify(ids))
  return new Map(
    ahead.map(({ id, state }) => {
      const document = openDocument(state)
      const title = document.getText('title').toString() || null
      return [id, { title, content: document.getText('body').toString() }]
    }),
  )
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
  changeNoteText(rows, note, {
    now,
    row,
    change: (document) => writeTexts(document, writer, edits),
  })
}

type TextEdits = { title: readonly TextEdit[]; body: readonly TextEdit[] }

export function writeTexts(document: Y.Doc, writer: Writer, edits: TextEdits): void {
  const { clientID } = document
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
  document.clientID = clientID
}

function editsTo(document: Y.Doc, { title, body }: Texts): TextEdits {
  return {
    title: diffToEdits(document.getText('title').toString(), title),
    body: diffToEdits(document.getText('body').toString(), body),
  }
}

type Texts = { title: string; body: string }

function textsOfRow({ title, content }: Note): Texts {
  return { title: title ?? '', body: content }
}

/** Only what differs from the row. */
function rowTexts(note: Note, document: Y.Doc): RowChanges<typeof notes> {
  const title = document.getText('title').toString()
  const content = document.getText('body').toString()
  return {
    ...(title !== (note.title ?? '') && {
      title: title || null,
      title_source: title ? 'user' : null,
    }),
    ...(content !== note.content && { content, ...linkOfNewText(note, content) }),
  }
}
