import type {
  PendingDelete,
  PendingFendle,
  PendingMerge,
} from '@fendles/client/reads/notes/suggestions'
import { type FendleIndex, pathToFendle } from '@fendles/core/fendles/fendlePaths'
import { type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { NO_FACTS } from '@fendles/core/librarian/describeAct'
import { textField } from '@fendles/core/librarian/payloadFields'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import type { ChangeSetDetail, LibrarianAct } from '@fendles/core/wire/librarian'
import { type CardKind, kindOfOp } from './cardKinds'

export type Verdict = 'accepted' | 'skipped'

/** A suggested change for the person to decide on. */
export type CatchUpCard = {
  id: string
  kind: CardKind
  act: LibrarianAct
  /** Where the suggestion is stored: in a change set on the server or in the local library. */
  origin:
    | { from: 'change_set'; changeSetId: string }
    | { from: 'merge'; keptId: NoteId; foldedId: NoteId }
    | { from: 'delete'; noteId: NoteId }
    | { from: 'fendle' }
}

/** Includes acts that have already been decided. */
export function cardsOfChangeSet({ changeSet, actions }: ChangeSetDetail): CatchUpCard[] {
  return actions.map((act) => ({
    id: act.id,
    kind: kindOfOp(act.opType),
    act,
    origin: { from: 'change_set', changeSetId: changeSet.id },
  }))
}

export function cardOfMerge(merge: PendingMerge, fendles: FendleIndex): CatchUpCard {
  const { id, keptId, foldedId, kept, folded } = merge
  const primaryTitle = displayTitleOf(JSON.parse(kept))
  const candidateTitle = displayTitleOf(JSON.parse(folded))
  const facts = { ...NO_FACTS, name: primaryTitle }
  const act = { opType: 'merge_items', facts, targetItemId: keptId }
  const fendleNames = [merge.keptFendleId, merge.foldedFendleId].map(
    (fendleId) => fendles.get(fendleId ?? '')?.name,
  )
  return {
    id,
    kind: 'duplicates',
    act: proposed({ id, ...act, payload: { candidateTitle, fendleNames } }),
    origin: { from: 'merge', keptId, foldedId },
  }
}

const REASONS: Record<string, string> = {
  duplicate: 'Saved twice',
  stale: 'Out of date',
  low_value: 'Empty',
}

export function cardOfDelete({ id, noteId, reason, ...note }: PendingDelete): CatchUpCard {
  const facts = { ...NO_FACTS, name: displayTitleOf(note) }
  const act = { opType: 'delete_item', facts, targetItemId: noteId }
  const reasonLabel = reason && REASONS[reason]
  return {
    id,
    kind: 'clear_out',
    act: proposed({ id, ...act, payload: { reasonLabel } }),
    origin: { from: 'delete', noteId },
  }
}

export function cardOfFendle(suggested: PendingFendle, fendles: FendleIndex): CatchUpCard {
  const { id, name, parentId, noteId, note } = suggested
  const ancestors = parentId === null ? [] : pathToFendle(fendles, parentId)
  const path = [...ancestors.map((fendle) => fendle.name), name].join(' › ')
  const sampleContents = note === null ? [] : [displayTitleOf(JSON.parse(note))]
  return {
    id,
    kind: 'new_fendle',
    act: proposed({
      id,
      opType: 'file_cluster',
      facts: { ...NO_FACTS, name, path, notes: sampleContents.length },
      targetItemId: noteId,
      payload: { parentId, sampleContents },
    }),
    origin: { from: 'fendle' },
  }
}

/** Suggestions stored in the library have no act on the server, so this makes one for their card. */
function proposed(
  act: Pick<LibrarianAct, 'id' | 'opType' | 'facts' | 'targetItemId' | 'payload'>,
): LibrarianAct {
  const summary = act.facts.name
  return { ...act, summary, rationale: null, status: 'proposed', targetCategoryId: null }
}

export function noteIdsOf({ act, origin }: CatchUpCard): NoteId[] {
  if (origin.from === 'merge') return [origin.keptId, origin.foldedId]
  return act.targetItemId === null ? [] : [idFrom(act.targetItemId)]
}

/** Null unless the card is about an existing fendle. */
export function fendleIdOf({ act }: CatchUpCard): FendleId | null {
  const { targetItemId, targetCategoryId, payload } = act
  if (targetItemId !== null) return null
  const id = targetCategoryId ?? textField(payload, 'sourceCategoryId')
  return id === null ? null : idFrom(id)
}

/** Change sets are decided on the server, and only the server can merge notes. */
export function needsConnection({ origin }: CatchUpCard, verdict: Verdict): boolean {
  return origin.from === 'change_set' || (origin.from === 'merge' && verdict === 'accepted')
}
