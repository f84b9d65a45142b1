import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { runToEnd } from '@fendles/core/values/runToEnd'
import { liveFendle } from '../../operations/fendleTwins'
import { createOpenActCheck } from '../acts/createOpenActCheck'
import { filingsOf } from '../acts/filings'
import { openProposals } from '../acts/openProposals'
import {
  type ActKind,
  fendleIdsOf,
  noteIdsOf,
  type ProposedAct,
  readAct,
  readSeen,
} from '../acts/proposedAct'
import { withoutTurnedDown } from '../acts/turnedDown'
import type { LibrarianWork } from '../model/librarianWork'

export type Found = { act: ProposedAct; mayActAlone: boolean }

export type Proposed = {
  /** Suggestions for the person to decide on. */
  changeSetId: string | null
  /**
   * Changes that the Librarian makes itself. They have their own change set, so that undoing them doesn't affect
   * suggestions that the person has accepted.
   */
  appliedChangeSetId: string | null
  /** Only the new suggestions, not those from earlier passes. */
  proposed: { opType: ActKind }[]
}

/** Combines the new suggestions with earlier ones that are still valid. */
export async function proposeFound(
  night: LibrarianWork,
  found: readonly Found[],
): Promise<Proposed> {
  const { rows, context } = night
  const { librarian } = context
  const { account } = rows
  const actsOf = ({ mayActAlone }: Pick<Found, 'mayActAlone'>) => {
    const matching = found.filter((one) => one.mayActAlone === mayActAlone)
    const acts = matching.flatMap(({ act }) => withoutChangedNotes(night, act))
    return withoutTurnedDown(rows, acts)
  }
  const open = openProposals(rows, 'librarian')
  const openActs = new Set(open.map((act) => JSON.stringify(readAct(act))))
  const proposed = actsOf({ mayActAlone: false }).filter(
    ({ opType, payload }) => !openActs.has(JSON.stringify({ opType, payload })),
  )
  const autoActs = actsOf({ mayActAlone: true })
  const topics = new Set([...proposed, ...autoActs].flatMap(topicsOf))
  const foundKinds = new Set(found.map(({ act }) => act.opType))
  const { remainderOf } = createOpenActCheck(rows, 'librarian')
  const remaining = open.map((stored) => {
    const act = readAct(stored)
    // Every pass checks whether a rebuild makes sense, so the earlier suggestion only stays if this pass agrees.
    if (act.opType === 'rebuild_library') return foundKinds.has(act.opType) ? act : null
    const isReplaced = topicsOf(act).some((id) => topics.has(id))
    return isReplaced ? null : runToEnd(remainderOf(stored))
  })
  // The fendles that each note was on when it was read. The person may move notes while the acts
  // are being stored.
  const earlierFilings = open.flatMap((stored) => Object.entries(readSeen(stored).notes ?? {}))
  const filings = new Map([...earlierFilings, ...night.filings])
  const proposal = { account, source: 'librarian', filings } as const
  const appliedChangeSetId = await librarian.proposeActs({
    ...proposal,
    title: 'Done by the Librarian',
    acts: autoActs,
  })
  const [earlier] = open
  const isAsBefore = proposed.length === 0 && remaining.every((act) => act !== null)
  if (isAsBefore) {
    return { changeSetId: earlier?.change_set_id ?? null, appliedChangeSetId, proposed: [] }
  }
  const changeSetId = await librarian.proposeActs({
    ...proposal,
    title: 'Suggested by the Librarian',
    acts: [...proposed, ...remaining.filter((act) => act !== null)],
  })
  await librarian.withdrawActs({ account, actIds: open.map(({ id }) => id) })
  return { changeSetId, appliedChangeSetId, proposed: proposed.map(({ opType }) => ({ opType })) }
}

/**
 * Drops acts whose notes were moved or deleted during the pass, and descriptions for fendles that have one by now. A
 * `file_cluster` act only loses the moved and deleted notes.
 */
function withoutChangedNotes({ rows, filings }: LibrarianWork, act: ProposedAct): ProposedAct[] {
  if (act.opType === 'write_category_description') {
    return liveFendle(rows, act.payload.categoryId)?.description?.trim() ? [] : [act]
  }
  const isUnchanged = (id: NoteId) =>
    rows.find(notes, id)?.deleted_at === null &&
    isSameValue(filingsOf(rows, { kind: 'note', id }), filings.get(id) ?? [])
  const sameIds = noteIdsOf(act).filter(isUnchanged)
  if (act.opType !== 'file_cluster') return sameIds.length === noteIdsOf(act).length ? [act] : []
  if (sameIds.length === 0) return []
  return [{ ...act, payload: { ...act.payload, itemIds: sameIds } }]
}

/**
 * Returns note ids or, for an act without notes, keys such as "merge_categories 01a2". A new
 * suggestion replaces earlier ones that share one of these.
 */
function topicsOf(act: ProposedAct): string[] {
  const noteIds = noteIdsOf(act)
  return noteIds.length > 0 ? noteIds : fendleIdsOf(act).map((id) => `${act.opType} ${id}`)
}
