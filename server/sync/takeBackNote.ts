import { isoNow } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { notes } from '@fendles/core/schema/notes'
import type { NewRow, RowChanges } from '@fendles/core/schema/rowTypes'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import * as Y from 'yjs'
import {
  changeNoteText,
  DIFF_BUDGET,
  type Note,
  refreshNote,
  type Texts,
  textsOf,
  textsOfRow,
  writeNote,
} from '../notes/changeNoteText'
import { readWholeDocument, UpdateRefusedError } from '../notes/deviceUpdate'
import { lengthProblem } from '../notes/noteLength'
import { forgetWriters } from '../notes/noteWriters'
import { mergeSides } from '../operations/merging/mergeSides'
import type { AccountRows } from '../storage/accountRows'
import { note_documents } from '../storage/serverTables'

type LostNote = {
  note: NewRow<typeof notes> & { id: NoteId }
  /** Whether the note has changed on the server since it lost a part of its history. */
  hasChanged: boolean
  /** Whether the note's other columns replace those on the server. */
  isLater: boolean
  /**
   * Base64. Undefined if the device doesn't have the document. If it does, the row only contains texts if they may be
   * newer than the document.
   */
  document: string | undefined
}

/** Returns false if the server can't store this text. */
export function takeBackNote(
  rows: AccountRows,
  { note, hasChanged, isLater, document }: LostNote,
): boolean {
  const { title = null, content, ...others } = note
  const rowTexts = { title: title ?? '', body: content }
  const row = isLater ? others : {}
  try {
    const given = document === undefined ? null : readWholeDocument(Buffer.from(document, 'base64'))
    const texts = given ? textsOf(given) : rowTexts
    if (lengthProblem(texts) || lengthProblem(rowTexts)) return false
    const existing = refreshNote(rows, note.id, isoNow())
    if (!existing) rows.save(notes, { ...note, title: texts.title || null, content: texts.body })
    if (given) {
      saveDocument(rows, { id: note.id, existing, row, given })
      forgetWriters(rows, note.id, [...given.store.clients.keys()])
      if (addsWords(texts, rowTexts)) mergeTexts(rows, note.id, { base: texts, wanted: rowTexts })
    } else if (existing && isLater) {
      const base = hasChanged ? null : textsOfRow(existing)
      mergeTexts(rows, note.id, { base, wanted: rowTexts, row })
    }
    return true
  } catch (error) {
    if (error instanceof UpdateRefusedError) return false
    throw error
  }
}

/** A row that only lacks words may be older than the document. */
function addsWords(before: Texts, after: Texts): boolean {
  return (['title', 'body'] as const).some((root) =>
    diffToEdits(before[root], after[root], { budget: DIFF_BUDGET }).some(({ insert }) => insert),
  )
}

type LostDocument = {
  id: NoteId
  /** The note on the server. */
  existing: Note | undefined
  row: RowChanges<typeof notes>
  given: Y.Doc
}

function saveDocument(rows: AccountRows, { id, existing, row, given }: LostDocument): void {
  const now = isoNow()
  const stored = rows.find(note_documents, id)
  const state = Y.encodeStateAsUpdate(given)
  const isNew = !existing || isUnrelated(existing, stored?.state, given)
  if (!isNew) {
    changeNoteText(rows, existing, { now, row, change: (text) => Y.applyUpdate(text, state) })
    return
  }
  const revision = (stored?.revision ?? 0) + 1
  rows.save(note_documents, { id, state, revision, download_behind_since: now })
  if (!existing) return
  const { body } = textsOf(given)
  const isLonger = body.length > existing.content.length
  rows.update(notes, id, isLonger ? { ...row, content: body } : row)
  // The document takes over what only the note's row contains.
  const note = rows.find(notes, id) ?? existing
  if (!isLonger) changeNoteText(rows, note, { now, row: {}, change() {} })
}

type RowTexts = {
  /** The texts that the device's row is based on, if they are known. */
  base: Texts | null
  wanted: Texts
  row?: RowChanges<typeof notes>
}

function mergeTexts(rows: AccountRows, id: NoteId, { base, wanted, row = {} }: RowTexts): void {
  const now = isoNow()
  const note = refreshNote(rows, id, now)
  if (!note) return
  const sides = { base: base?.body ?? null, stored: note.content, wanted: wanted.body }
  const hasNewTitle = !base || base.title === (note.title ?? '')
  const title = hasNewTitle ? wanted.title || null : note.title
  writeNote({ rows, now }, note, { title, body: mergeSides(sides).edits, row })
}

/**
 * Whether the server has this text in a document that was made from the note's row. Another device may have given back the
 * row before it had downloaded the document. Merging the two documents would double the text.
 */
function isUnrelated(
  { title, content }: Pick<LostNote['note'], 'title' | 'content'>,
  stored: Uint8Array | undefined,
  given: Y.Doc,
): boolean {
  const texts = textsOf(given)
  if (texts.title !== (title ?? '')) return false
  const isLonger = texts.body.length > content.length
  const [shorter, longer] = isLonger ? [content, texts.body] : [texts.body, content]
  const edits = diffToEdits(shorter, longer, { budget: DIFF_BUDGET })
  if (edits.some(({ from, to }) => from !== to)) return false
  const merged = new Y.Doc({ guid: 'note' })
  Y.applyUpdate(merged, stored ?? initialNoteState({ title: texts.title, body: content }))
  Y.applyUpdate(merged, Y.encodeStateAsUpdate(given))
  return textsOf(merged).body.length > longer.length
}
