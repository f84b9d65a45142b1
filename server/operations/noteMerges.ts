import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { type MergeDraft, mergedNote, type NoteToMerge } from '@fendles/core/librarian/mergedNote'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { things } from '@fendles/core/schema/things'
import { gotAccessMeanwhileWording } from '@fendles/core/sharing/accessWording'
import { isSameTaskName } from '@fendles/core/things/identityKeys'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import { type Note, refreshNote, writeNote } from '../notes/changeNoteText'
import { expectReadersInView, forgetMoves, readerIds } from '../sharing/inView'
import { acceptLateUndo } from '../sharing/shares'
import type { AccountRows } from '../storage/accountRows'
import { accepted_merges, recipe_origins } from '../storage/serverTables'
import { suggestionGone } from './decisionOperations'
import {
  moveParts,
  returnFendles,
  takeBackParts,
  undoKeepInSight,
  withMovedFile,
} from './mergedParts'
import { deleteNote, restoreNote } from './noteDeletion'
import {
  APPLIED,
  type ChangeContext,
  type OperationContext,
  type OpOf,
  type Outcome,
  Refusal,
} from './outcome'

type Suggestion = StoredRow<typeof merge_suggestions>
type MergeContext = ChangeContext & Pick<OperationContext, 'merge'>

export function applyMergeDecision(context: OperationContext, op: OpOf<'merge_decision'>): Outcome {
  const { rows, now } = context
  const { status } = op.payload
  const suggestion = rows.find(merge_suggestions, op.entityId) ?? suggestionGone()
  const { primary_item_id: noteId, candidate_item_id: candidateId } = suggestion
  const [readers, candidateReaders] = [readerIds(rows, noteId), readerIds(rows, candidateId)]
  const wording = gotAccessMeanwhileWording
  if (status === 'accepted' && suggestion.status !== 'accepted') {
    // The merged note has the words of both notes, so only people who could see both may see it.
    const before = readers.filter((id) => candidateReaders.includes(id))
    mergeNotes(context, suggestion)
    expectReadersInView(rows, { noteId, before, wording }, op)
  }
  if (status !== 'accepted') {
    const before = [...readers, ...candidateReaders]
    undoMerge(context, suggestion)
    expectReadersInView(rows, { noteId: candidateId, before, wording }, op)
    forgetMoves(rows.db)
  }
  rows.update(merge_suggestions, suggestion.id, { status, updated_at: now })
  return APPLIED
}

function mergeNotes(context: OperationContext, suggestion: Suggestion): void {
  const { rows, now, madeAt } = context
  const note = refreshNote(rows, suggestion.primary_item_id, now)
  const candidate = refreshNote(rows, suggestion.candidate_item_id, now)
  if (!note || !candidate || note.deleted_at !== null) {
    throw new Refusal(NOT_FOUND_CODE, 'One of these notes is no longer in your library.')
  }
  const merged = mergedNote(toMerge(note), toMerge(candidate), draftOf(suggestion))
  const { content } = note
  writeNote(context, note, {
    title: merged.title,
    body: context.merge({ base: content, stored: content, wanted: merged.content }).edits,
    writer: 'pipeline',
    row: { client_updated_at: madeAt, updated_at: now },
  })

  const hasNewText = merged.content !== content
  const links = newLinks(context, { note, candidate, hasNewText })
  for (const link of links) {
    // `line_char` only applies to the candidate's document. In the other note, the line is found by its text.
    const onNote = { id: pairId(note.id, link.entity_id), item_id: note.id, line_char: null }
    // `found_in` can't be 'source', which would mean the web page of `note`, not the candidate's.
    rows.save(thingLinks, { ...link, ...onNote, found_in: 'note', updated_at: now })
  }
  const moved = moveParts(context, { fromId: candidate.id, toId: note.id })
  if (candidate.deleted_at === null) deleteNote(context, candidate.id)
  rows.save(accepted_merges, {
    id: suggestion.id,
    title_before: note.title,
    content_before: note.content,
    title_after: merged.title,
    content_after: merged.content,
    linked_ids: links.map(({ entity_id }) => entity_id),
    moved_ids: moved,
    accepted_at: madeAt,
    undone_at: null,
  })
}

export function toMerge({ title, content, source_url, updated_at }: Note): NoteToMerge {
  return { title, content, sourceUrl: source_url, changedAt: updated_at }
}

function draftOf({ draft_title, draft_content, drafted_at }: Suggestion): MergeDraft | null {
  if (draft_content === null || drafted_at === null) return null
  return { title: draft_title, content: draft_content, draftedAt: drafted_at }
}

/**
 * If a new file's note was merged into another and hasn't been restored since, returns the other note. Also adds the
 * file to `moved_ids`, so that it moves back if the note is restored.
 */
export function moveFileToMergedNote(
  rows: AccountRows,
  { fileId, noteId }: { fileId: string; noteId: NoteId },
): NoteId | null {
  if (rows.find(notes, noteId)?.deleted_at === null) return null
  const suggestions = rows.where(merge_suggestions, Sql`"candidate_item_id" = ?`, noteId)
  for (const { id, primary_item_id } of suggestions) {
    const accepted = rows.find(accepted_merges, id)
    if (accepted?.undone_at !== null) continue
    rows.update(accepted_merges, id, { moved_ids: withMovedFile(accepted.moved_ids, fileId) })
    return primary_item_id
  }
  return null
}

/** Keeps text that was written in the note after the merge. */
function undoMerge(context: MergeContext, suggestion: Suggestion): void {
  const { rows, now, madeAt } = context
  const accepted = rows.find(accepted_merges, suggestion.id)
  const note = refreshNote(rows, suggestion.primary_item_id, now)
  if (!accepted || accepted.undone_at !== null || !note) return
  const { title_before, title_after, content_before, content_after } = accepted
  const texts = { base: content_after, stored: note.content, wanted: content_before }
  writeNote(context, note, {
    title: note.title === title_after ? title_before : undefined,
    body: context.merge(texts).edits,
    writer: 'undo',
    row: { client_updated_at: madeAt, updated_at: now },
  })
  const linkedIds: string[] = JSON.parse(accepted.linked_ids)
  for (const id of linkedIds) {
    rows.update(thingLinks, pairId(note.id, id), { deleted_at: madeAt, updated_at: now })
    // Otherwise, a similar recipe that is written in this note later would count as removed by the person.
    const ofRecipe = Sql`"note_id" = ? AND "recipe_id" = ?`
    rows.removeAll(recipe_origins, rows.idsWhere(recipe_origins, ofRecipe, note.id, id))
  }
  const restored = restoreNote(context, suggestion.candidate_item_id)
  // If the person undid the merge right away, the note is shared with the same people again.
  acceptLateUndo(rows.db, { noteIds: restored.map(({ id }) => id), undoneAt: madeAt })
  // Earlier versions restored a merged note without its files, recordings and sub-notes.
  takeBackParts(context, suggestion.candidate_item_id)
  returnFendles(context, accepted.moved_ids, note.id)
  undoKeepInSight(context, accepted.moved_ids, note.id)
  rows.update(accepted_merges, accepted.id, { undone_at: madeAt })
}

/**
 * Returns the candidate's links to things that the primary note doesn't have yet. If the merge added no text, tasks with
 * the same name as one on the primary note are skipped too.
 */
function newLinks(
  context: OperationContext,
  { note, candidate, hasNewText }: { note: Note; candidate: Note; hasNewText: boolean },
) {
  const { rows } = context
  const existing = liveLinks(context, note.id)
  const taskNames = existing.flatMap(({ entity_id }) => taskNameOf(rows, entity_id) ?? [])
  return liveLinks(context, candidate.id).filter(({ entity_id: id }) => {
    if (existing.some((link) => link.entity_id === id)) return false
    const name = hasNewText ? null : taskNameOf(rows, id)
    return name === null || !taskNames.some((known) => isSameTaskName(known, name))
  })
}

function taskNameOf(rows: AccountRows, thingId: ThingId): string | null {
  const thing = rows.find(things, thingId)
  return thing?.kind === 'task' ? thing.name : null
}

function liveLinks({ rows }: OperationContext, noteId: NoteId) {
  return rows.where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
}
