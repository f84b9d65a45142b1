import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { note_pairs } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { mayContainCheckbox } from '@fendles/core/tasks/checklists/boxLine'
import { orderNotePair } from '@fendles/core/wire/notePairs'
import type { AccountRows } from '../storage/accountRows'
import { sameTextKey } from './noteTerms'

type Context = { rows: AccountRows; now: string }

const OF_NOTE_SQL = Sql`("primary_item_id" = ? OR "candidate_item_id" = ?)`

/**
 * Suggests merging two notes with the same text. Suggestions that were turned down don't come back, and those that no
 * longer apply are withdrawn.
 */
export function suggestMerges(
  context: Context,
  noteId: NoteId,
  relatedIds: readonly NoteId[],
): void {
  const { rows, now } = context
  const existing = rows.where(merge_suggestions, OF_NOTE_SQL, noteId, noteId)
  for (const suggestion of existing) {
    const { id, status, deleted_at, primary_item_id, candidate_item_id } = suggestion
    if (status !== 'pending') continue
    const isTrue = areDuplicates(rows, primary_item_id, candidate_item_id)
    if (isTrue !== (deleted_at === null)) {
      rows.update(merge_suggestions, id, { deleted_at: isTrue ? null : now, updated_at: now })
    }
  }
  const suggestedIds = existing.flatMap((one) => [one.primary_item_id, one.candidate_item_id])
  for (const otherId of relatedIds) {
    if (suggestedIds.includes(otherId) || !areDuplicates(rows, noteId, otherId)) continue
    const [primary, candidate] = [noteId, otherId]
      .map((id) => ({ id, createdAt: rows.find(notes, id)?.created_at ?? '' }))
      .sort((a, b) => (a.createdAt < b.createdAt ? -1 : 1))
    if (!primary || !candidate) continue
    insert(context, { primaryId: primary.id, candidateId: candidate.id, status: 'pending' })
  }
}

/** Prevents a suggestion to merge two notes after the person duplicated one on purpose. */
export function neverSuggestMerge(context: Context, primaryId: NoteId, candidateId: NoteId): void {
  insert(context, { primaryId, candidateId, status: 'dismissed' })
}

function insert(
  { rows, now }: Context,
  pair: { primaryId: NoteId; candidateId: NoteId; status: 'pending' | 'dismissed' },
): void {
  rows.insert(merge_suggestions, {
    id: newId(),
    user_id: rows.account,
    primary_item_id: pair.primaryId,
    candidate_item_id: pair.candidateId,
    similarity: 1,
    source: 'capture',
    status: pair.status,
    created_at: now,
    updated_at: now,
  })
}

function areDuplicates(rows: AccountRows, one: NoteId, other: NoteId): boolean {
  const [a, b] = [one, other].map((id) => rows.find(notes, id))
  if (!a || !b || a.deleted_at !== null || b.deleted_at !== null) return false
  const { noteA, noteB } = orderNotePair(one, other)
  const pair = rows.find(note_pairs, pairId(noteA, noteB))
  if (pair?.kind === 'not_related' && pair.deleted_at === null) return false
  // People often start the same checklist again on purpose, for example for each journey.
  if (mayContainCheckbox(a.content) || (a.title && b.title && a.title !== b.title)) return false
  const key = sameTextKey(a)
  return key !== null && key === sameTextKey(b)
}
