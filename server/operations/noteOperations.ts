import { NOTE_PUSH_CONTENT_MAX_LENGTH } from '@fendles/core/ids/limits'
import { linkForNote } from '@fendles/core/links/linkForNote'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { planMerge } from '@fendles/core/text-merge/merge'
import { planWithoutBase } from '@fendles/core/text-merge/mergeWithoutBase'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { columnsOf } from './columnsOf'
import { mergeLine } from './mergeLine'
import { deleteNote, restoreNote } from './noteDeletion'
import { noteOf, waitForNote } from './noteOf'
import {
  APPLIED,
  type OperationContext,
  type OpOf,
  type Outcome,
  Postponed,
  Refusal,
  STALE,
} from './outcome'

type Note = StoredRow<typeof notes>
type NoteOp = OpOf<'item'>
type NotePatch = Extract<NoteOp, { op: 'upsert' }>['payload']

export function applyNote(context: OperationContext, op: NoteOp): Outcome {
  const { entityId: id } = op
  const note = context.rows.find(notes, id)
  if (op.op === 'delete') {
    if (!note) waitForNote(context, id)
    else if (note.deleted_at === null) deleteNote(context, id)
    return APPLIED
  }

  const { payload } = op
  if (payload.initialDocument) {
    context.awaitedNotes.add(id)
    throw new Postponed()
  }
  refuseTooLong(payload)
  if (!note && payload.source !== undefined && payload.content !== undefined) {
    createNote(context, id, { ...payload, content: payload.content, source: payload.source })
    return APPLIED
  }
  if (Object.keys(payload).length > 0) return changeNote(context, noteOf(context, id), payload)
  restoreNote(context, noteOf(context, id).id)
  return APPLIED
}

export function createNote(
  { rows, now, madeAt }: OperationContext,
  id: string,
  payload: NotePatch & { content: string; source: string },
): void {
  rows.insert(notes, {
    ...columnsOf(notes, payload),
    id,
    user_id: rows.account,
    content: payload.content,
    source: payload.source,
    source_url: linkForNote(payload),
    title_source: payload.title ? 'user' : null,
    // A sub-note belongs to its note and is never filed.
    classification_status: payload.parentItemId ? 'corrected' : 'pending',
    client_updated_at: madeAt,
    created_at: madeAt,
    updated_at: now,
  })
}

/** A deleted note takes changes too, and has them when it comes back. */
function changeNote({ rows, now, madeAt }: OperationContext, note: Note, payload: NotePatch) {
  const { content, title, ...fields } = payload
  const newTitle = title === undefined ? undefined : mergedTitle(note, payload, madeAt)
  const lostTitle = newTitle === undefined && title !== undefined
  const isFiledAgain = payload.classifyAfterSave && note.classification_status !== 'corrected'
  rows.update(notes, note.id, {
    ...columnsOf(notes, fields),
    content: content === undefined ? undefined : mergedText(note.content, content, payload),
    title: newTitle,
    title_source: newTitle === undefined ? undefined : newTitle && 'user',
    classification_status: isFiledAgain ? 'pending' : undefined,
    client_updated_at: madeAt > note.client_updated_at ? madeAt : note.client_updated_at,
    updated_at: now,
  })
  // With new words in the same operation, "stale" would say that those were lost.
  return lostTitle && content === undefined ? STALE : APPLIED
}

/** Brings a device's words into the stored ones, and loses none of either. */
export function mergedText(
  stored: string,
  content: string,
  { contentBase }: Pick<NotePatch, 'contentBase'>,
): string {
  if (contentBase !== undefined) return planMerge(contentBase, stored, content).result
  // Nobody knows what the device had seen, so none of the stored words may go.
  return planWithoutBase(stored, content, [[0, stored.length]]).result
}

/** Undefined when the title was changed elsewhere later. */
function mergedTitle(note: Note, { title = null, titleBase }: NotePatch, madeAt: string) {
  const isKnown = titleBase === undefined || (titleBase ?? '') === (note.title ?? '')
  if (isKnown) return title
  const line = { base: titleBase ?? '', stored: note.title ?? '', wanted: title ?? '' }
  const merged = mergeLine(line)
  if (merged !== null) return merged || null
  return madeAt > note.client_updated_at ? title : undefined
}

function refuseTooLong({ content, contentBase, title, titleBase }: NotePatch): void {
  const texts = [content, contentBase, title, titleBase]
  if (texts.every((text) => (text?.length ?? 0) <= NOTE_PUSH_CONTENT_MAX_LENGTH)) return
  const limit = NOTE_PUSH_CONTENT_MAX_LENGTH.toLocaleString('en')
  throw new Refusal(NOT_VALID_CODE, `A note can have up to ${limit} characters.`)
}
