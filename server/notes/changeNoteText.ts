import { laterRowTime } from '@fendles/core/dates/rowTime'
import { editsToRelinkFiles } from '@fendles/core/files/fileLinks'
import type { NoteId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { type TextEdits, type Writer, writeTexts } from '@fendles/core/note-document/writeTexts'
import { notes } from '@fendles/core/schema/notes'
import type { RowChanges, StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { differsOnlyInTicks } from '@fendles/core/tasks/checklists/checklistBoxes'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { joinEdits, type TextEdit } from '@fendles/core/text-merge/textEdits'
import * as Y from 'yjs'
import { copiesFromOtherNotes } from '../files/addCopy'
import { linkChangesForText } from '../sources/linkOfNote'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { note_documents } from '../storage/serverTables'
import { countPieces, MAX_PIECES } from './noteLength'
import { cacheDocument, openDocument } from './openDocuments'

/**
 * After this many steps, a diff becomes rough, because an exact diff of a long text would block other requests. In a
 * rough diff, a deletion may look like new text.
 */
export const DIFF_BUDGET = 20_000

export type Note = StoredRow<typeof notes>

type TextChange<Result> = {
  now: string
  /** When the text was typed, if it was sent later. */
  changedAt?: string
  /** When the new title was written, if that is known. */
  titleWrittenAt?: string
  /** `storedTitleAt` is when the stored title was written. Null if that isn't known. */
  change(document: Y.Doc, storedTitleAt: string | null): Result
  /**
   * Other changes of the note's row. If given, the row gets the new text immediately. Otherwise it is updated when
   * typing pauses, so that devices don't download the whole note with every few letters.
   */
  row?: RowChanges<typeof notes>
}

/**
 * Changes a note's text. All changes go through this function, whether they come from typing, whole texts or the
 * server itself. If `change` throws, the note stays as it was.
 */
export function changeNoteText<Result>(
  rows: AccountRows,
  note: Note,
  { now, changedAt = now, titleWrittenAt, change, row }: TextChange<Result>,
): Result {
  const stored = rows.find(note_documents, note.id)
  let state = stored?.state ?? initialNoteState(textsOfRow(note))
  const document = openDocument(state)
  let isChanged = !stored
  const onUpdate = () => {
    isChanged = true
  }
  document.on('update', onUpdate)
  // If the row isn't behind but its text differs from the document's, something changed the row without this function.
  // The document then takes over the row's text.
  if (stored && stored.row_behind_since === null) {
    writeTexts(document, 'old-build', editsTo(document, textsOfRow(note)))
  }
  const title = document.getText('title').toString()
  const result = change(document, stored?.title_written_at ?? null)
  // Only this note's own copy of a file opens here.
  const copies = copiesFromOtherNotes(rows, note.id)
  if (copies.size > 0) {
    const body = editsToRelinkFiles(`${document.getText('body')}`, copies)
    writeTexts(document, 'pipeline', { title: [], body })
  }
  const isRenamed = document.getText('title').toString() !== title
  document.off('update', onUpdate)
  if (isChanged) {
    state = Y.encodeStateAsUpdate(document)
    // A title merged from the stored and the new one gets the later of their times.
    const titleTime = titleWrittenAt ? laterRowTime(titleWrittenAt, stored?.title_written_at) : null
    rows.save(note_documents, {
      id: note.id,
      state,
      revision: (stored?.revision ?? 0) + 1,
      // Keep this time from going back if text that was typed offline arrives after newer text.
      row_behind_since: row ? null : laterRowTime(changedAt, stored?.row_behind_since),
      download_behind_since: now,
      tasks_behind_since: now,
      reading_behind_since: now,
      title_written_at: isRenamed ? titleTime : undefined,
    })
  }
  if (row) rows.update(notes, note.id, { ...rowTexts(note, document), ...row })
  cacheDocument(document, state)
  return result
}

/** Returns a note, deleted or not, after updating its row with the latest text. */
export function refreshNote(rows: AccountRows, id: string, now: string): Note | undefined {
  const note = rows.find(notes, id)
  const [ahead] = rows.where(note_documents, Sql`"id" = ? AND "row_behind_since" IS NOT NULL`, id)
  if (!note || !ahead) return note
  const changedAt = ahead.row_behind_since ?? now
  const document = openDocument(ahead.state)
  const texts = rowTexts(note, document)
  cacheDocument(document, ahead.state)
  rows.update(note_documents, id, { row_behind_since: null })
  const { title, content = note.content } = texts
  const isOnlyTicked = title === undefined && differsOnlyInTicks(note.content, content)
  // Update the row even if its text is the same, for example after somebody typed a word and deleted it. Typing changed
  // the note's times on their device, which only downloads the server's times if the row changes.
  rows.update(notes, id, {
    ...texts,
    client_updated_at: isOnlyTicked || note.client_updated_at > changedAt ? undefined : changedAt,
    updated_at: now,
  })
  return rows.find(notes, id)
}

/** Returns the latest text of notes whose rows are behind. Writes nothing, so it works even if the disk is full. */
export function readLatestTexts(
  rows: AccountRows,
  ids: readonly NoteId[],
): Map<NoteId, Pick<Note, 'title' | 'content'>> {
  const isAhead = Sql`"id" ${IS_ONE_OF_SQL} AND "row_behind_since" IS NOT NULL`
  const ahead = rows.where(note_documents, isAhead, JSON.stringify(ids))
  return new Map(
    ahead.map(({ id, state }) => {
      const document = openDocument(state)
      const { title, body } = textsOf(document)
      return [id, { title: title || null, content: body }]
    }),
  )
}

/** `note` must contain the latest text, so get it from `refreshNote`. */
export function writeNote(
  { rows, now, madeAt = now }: { rows: AccountRows; now: string; madeAt?: string },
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
  const titleEdits = diffToEdits(note.title ?? '', title ?? '')
  changeNoteText(rows, note, {
    now,
    titleWrittenAt: madeAt,
    row,
    change(document) {
      // Devices can't write in a document with this many pieces any more, but the server can. It joins its edits into
      // one, which adds hardly any pieces.
      const isFull = countPieces(document) > MAX_PIECES
      const bodyEdits = isFull ? joinEdits(`${document.getText('body')}`, body, 1) : body
      writeTexts(document, writer, { title: titleEdits, body: bodyEdits })
    },
  })
}

function editsTo(document: Y.Doc, { title, body }: Texts): TextEdits {
  const before = textsOf(document)
  return { title: diffToEdits(before.title, title), body: diffToEdits(before.body, body) }
}

export type Texts = { title: string; body: string }

export function textsOfRow({ title, content }: Note): Texts {
  return { title: title ?? '', body: content }
}

export function textsOf(document: Y.Doc): Texts {
  return { title: document.getText('title').toString(), body: document.getText('body').toString() }
}

function rowTexts(note: Note, document: Y.Doc): RowChanges<typeof notes> {
  const { title, body: content } = textsOf(document)
  return {
    ...(title !== (note.title ?? '') && {
      title: title || null,
      title_source: title ? 'user' : null,
    }),
    ...(content !== note.content && { content, ...linkChangesForText(note, content) }),
  }
}
