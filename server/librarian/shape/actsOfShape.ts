import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { groupBy } from '@fendles/core/values/groupBy'
import type { ShapeSummary } from '@fendles/core/wire/librarian'
import type { ProposedAct } from '../acts/proposedAct'
import type { PlannedFendle } from './designFendles'

/**
 * The fendle that was picked for a note, or why none was. "unsure": the model was unsure or didn't answer. "alone": the
 * note fits nowhere. "chosen": the note is already on a fendle that stays as it is.
 */
export type Sorted = FendleId | 'unsure' | 'alone' | 'chosen'

/** `onIds` are the note's current fendles, without the Inbox. */
export type SortedNote = { id: NoteId; onIds: readonly FendleId[]; sorted: Sorted }

/** A single note doesn't justify a fendle. */
const MIN_NOTES = 2

/**
 * Returns the acts that create the planned fendles and move notes. The acts that delete old fendles
 * are added later, by `emptiedFendles`.
 */
export function actsOfShape(
  planned: readonly PlannedFendle[],
  sortedNotes: readonly SortedNote[],
): { acts: ProposedAct[]; summary: ShapeSummary } {
  const bySorted = groupBy(sortedNotes, ({ sorted }) => sorted)
  const alone = [...(bySorted.get('alone') ?? [])]
  const notesOf = (id: FendleId) => bySorted.get(id) ?? []
  const containsNew = new Set<FendleId>()
  // Starts with the innermost fendles: the notes of a fendle that is too small move to its parent.
  for (const { id, parentId, isNew } of planned.toReversed()) {
    const notes = notesOf(id)
    if (!isNew) continue
    if (notes.length >= MIN_NOTES || containsNew.has(id)) {
      if (parentId) containsNew.add(parentId)
      continue
    }
    bySorted.delete(id)
    if (parentId) bySorted.set(parentId, [...notesOf(parentId), ...notes])
    else alone.push(...notes)
  }

  const newFendleIds = new Set(planned.filter(({ isNew }) => isNew).map(({ id }) => id))
  const moves = planned.flatMap(({ id, name, description, parentId, isNew }): ProposedAct[] => {
    const moving = notesOf(id).filter(({ onIds }) => !onIds.includes(id))
    const cluster = { itemIds: moving.map((note) => note.id), unfileFromOthers: true }
    if (!isNew) {
      const existing = { filesIntoExisting: true, existingCategoryId: id } as const
      return moving.length > 0
        ? [{ opType: 'file_cluster', payload: { ...existing, ...cluster } }]
        : []
    }
    const isInNew = parentId !== null && newFendleIds.has(parentId)
    const parent = isInNew ? { parentFendleKey: parentId } : { parentId }
    const made = { fendleKey: id, name, description, ...parent }
    if (moving.length > 0) return [{ opType: 'file_cluster', payload: { ...made, ...cluster } }]
    return containsNew.has(id) ? [{ opType: 'create_category', payload: made }] : []
  })

  const placed = countNotes(moves)
  const unfiled = alone.filter(({ onIds }) => onIds.length > 0).map(({ id }) => id)
  const notPlaced = sortedNotes.length - placed
  const [unsure, chosen] = [bySorted.get('unsure') ?? [], bySorted.get('chosen') ?? []]
  const others = { unsure: unsure.length, alone: alone.length, chosen: chosen.length }
  const fits = notPlaced - others.unsure - others.alone - others.chosen
  return {
    acts: [
      ...moves,
      ...(unfiled.length > 0 ? [{ opType: 'unfile_items', payload: { itemIds: unfiled } }] : []),
    ] as ProposedAct[],
    summary: {
      placed,
      notes: sortedNotes.length,
      stay: notPlaced,
      stayBecause: { fits, ...others },
      unplaced: unfiled.length > 0 ? 'unfile' : 'keep',
      unfiled: unfiled.length,
    },
  }
}

function countNotes(moves: readonly ProposedAct[]): number {
  return moves.reduce(
    (sum, { payload }) => sum + ('itemIds' in payload ? payload.itemIds.length : 0),
    0,
  )
}
