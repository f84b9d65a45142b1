import { isoNow } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { notes } from '@fendles/core/schema/notes'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import * as Y from 'yjs'
import { changeNoteText, refreshNote, writeNote } from '../notes/changeNoteText'
import { readWholeDocument, UpdateRefusedError } from '../notes/deviceUpdate'
import { lengthProblem } from '../notes/noteLength'
import type { AccountRows } from '../storage/accountRows'
import { note_documents } from '../storage/serverTables'

/** After this many steps, a diff becomes rough. An exact diff of a long text would block other requests. */
const DIFF_BUDGET = 20_000

type LostNote = {
  note: NewRow<typeof notes> & { id: NoteId }
  /** Whether the note's other columns replace those on the server. Its text is merged in any case. */
  isLater: boolean
  /** Base64. Undefined if the device doesn't have the document. */
  document: string | undefined
}

/** Returns false if the server can't store this text. */
export function takeBackNote(rows: AccountRows, { note, isLater, document }: LostNote): boolean {
  const { title = null, content, ...others } = note
  try {
    const given = document === undefined ? null : readWholeDocument(Buffer.from(document, 'base64'))
    const texts = given ? textsOf(given) : { title: title ?? '', body: content }
    if (lengthProblem(texts)) return false
    save(rows, { id: note.id, row: isLater ? others : {}, texts, given, isLater })
    return true
  } catch (error) {
    if (error instanceof UpdateRefusedError) return false
    throw error
  }
}

type Texts = { title: string; body: string }

type Saved = {
  id: NoteId
  row: Partial<Omit<LostNote['note'], 'title' | 'content'>>
  texts: Texts
  given: Y.Doc | null
  isLater: boolean
}

function save(rows: AccountRows, { id, row, texts, given, isLater }: Saved): void {
  const now = isoNow()
  const existing = refreshNote(rows, id, now)
  const stored = rows.find(note_documents, id)
  const replaceDocument = (state: Uint8Array) =>
    rows.save(note_documents, {
      id,
      state,
      revision: (stored?.revision ?? 0) + 1,
      download_behind_since: now,
    })

  if (!existing) {
    const { title, body: content } = texts
    rows.save(notes, { ...(row as LostNote['note']), title: title || null, content })
    if (given) replaceDocument(Y.encodeStateAsUpdate(given))
  } else if (given && isUnrelated(existing, stored?.state, given)) {
    replaceDocument(Y.encodeStateAsUpdate(given))
    const isLonger = texts.body.length > existing.content.length
    rows.update(notes, id, isLonger ? { ...row, content: texts.body } : row)
    // The document takes over what only the note's row contains.
    const note = rows.find(notes, id) ?? existing
    if (!isLonger) changeNoteText(rows, note, { now, row: {}, change() {} })
  } else if (given) {
    const update = Y.encodeStateAsUpdate(given)
    changeNoteText(rows, existing, { now, row, change: (text) => Y.applyUpdate(text, update) })
  } else if (isLater) {
    const body = diffToEdits(existing.content, texts.body, { budget: DIFF_BUDGET })
    writeNote({ rows, now }, existing, { title: texts.title || null, body, row })
  }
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

function textsOf(document: Y.Doc): Texts {
  return { title: document.getText('title').toString(), body: document.getText('body').toString() }
}
