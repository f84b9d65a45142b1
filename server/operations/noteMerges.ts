import type { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import { currentNote, writeNote } from '../notes/noteWords'
import { accepted_merges } from '../storage/serverTables'
import { deleteNote, restoreNote } from './noteDeletion'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal } from './outcome'

type Suggestion = StoredRow<typeof merge_suggestions>
type Note = StoredRow<typeof notes>

export function applyMergeDecision(context: OperationContext, op: OpOf<'merge_decision'>): Outcome {
  const { rows, now } = context
  const { status } = op.payload
  const suggestion = rows.find(merge_suggestions, op.entityId)
  if (!suggestion) throw new Refusal(NOT_FOUND_CODE, 'This suggestion is no longer there.')
  if (status === 'accepted' && suggestion.status !== 'accepted') mergeNotes(context, suggestion)
  if (status !== 'accepted') undoMerge(context, suggestion)
  rows.update(merge_suggestions, suggestion.id, { status, updated_at: now })
  return APPLIED
}

/** Takes the candidate's words and things into the primary note and deletes the candidate. */
function mergeNotes(context: OperationContext, suggestion: Suggestion): void {
  const { rows, now, madeAt } = context
  const note = currentNote(rows, suggestion.primary_item_id, now)
  const folded = currentNote(rows, suggestion.candidate_item_id, now)
  if (!note || !folded || note.deleted_at !== null) {
    throw new Refusal(NOT_FOUND_CODE, 'One of these notes is no longer in your library.')
  }
  const merged = mergedNote(suggestion, note, folded)
  const { content } = note
  writeNote(context, note, {
    title: merged.title,
    body: context.merge({ base: content, stored: content, wanted: merged.content }).edits,
    writer: 'pipeline',
    row: { client_updated_at: madeAt, updated_at: now },
  })

  const ownThings = new Set(liveLinks(context, note.id).map(({ entity_id }) => entity_id))
  const links = liveLinks(context, folded.id).filter(({ entity_id }) => !ownThings.has(entity_id))
  for (const link of links) {
    // The anchor finds its words again, wherever they now stand.
    const place = { id: pairId(note.id, link.entity_id), item_id: note.id, line_char: null }
    rows.save(thingLinks, { ...link, ...place, updated_at: now })
  }
  if (folded.deleted_at === null) deleteNote(context, folded.id)
  rows.save(accepted_merges, {
    id: suggestion.id,
    title_before: note.title,
    content_before: note.content,
    title_after: merged.title,
    content_after: merged.content,
    linked_ids: links.map(({ entity_id }) => entity_id),
    accepted_at: madeAt,
    undone_at: null,
  })
}

/** The server may have drafted the merged note; a draft counts while neither note has changed. */
function mergedNote(suggestion: Suggestion, note: Note, folded: Note) {
  const { draft_content, draft_title, drafted_at } = suggestion
  const isFresh = [note, folded].every((one) => one.client_updated_at <= (drafted_at ?? ''))
  if (draft_content !== null && isFresh) {
    return { title: draft_title ?? note.title, content: draft_content }
  }
  const title = note.title ?? folded.title
  if (note.content.includes(folded.content)) return { title, content: note.content }
  return { title, content: `${note.content}\n\n${folded.content}` }
}

/** Parts two merged notes again. What was written in the merged note since stays there. */
function undoMerge(context: OperationContext, suggestion: Suggestion): void {
  const { rows, now, madeAt } = context
  const accepted = rows.find(accepted_merges, suggestion.id)
  const note = currentNote(rows, suggestion.primary_item_id, now)
  if (!accepted || accepted.undone_at !== null || !note) return
  const { title_before, title_after, content_before, content_after } = accepted
  const sides = { base: content_after, stored: note.content, wanted: content_before }
  writeNote(context, note, {
    title: note.title === title_after ? title_before : undefined,
    body: context.merge(sides).edits,
    writer: 'undo',
    row: { client_updated_at: madeAt, updated_at: now },
  })
  const linkedIds: string[] = JSON.parse(accepted.linked_ids)
  for (const id of linkedIds) {
    rows.update(thingLinks, pairId(note.id, id), { deleted_at: madeAt, updated_at: now })
  }
  restoreNote(context, suggestion.candidate_item_id)
  rows.update(accepted_merges, accepted.id, { undone_at: madeAt })
}

function liveLinks({ rows }: OperationContext, noteId: string) {
  return rows.where(thingLinks, '"item_id" = ? AND "deleted_at" IS NULL', noteId)
}
