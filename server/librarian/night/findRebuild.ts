import { openRebuildActIds } from '../acts/openProposals'
import { isInboxTooFull, mayProposeRebuild } from '../acts/rebuildProposal'
import type { LibrarianWork } from '../model/librarianWork'
import type { Found } from './proposeFound'

/**
 * Suggests planning new fendles for the whole library if too many notes are only in the Inbox. Does
 * nothing without a language model, because only a model can make the plan.
 */
export async function findRebuild(night: LibrarianWork): Promise<Found[]> {
  const { rows, asker, pause } = night
  const hasOpenPlan = openRebuildActIds(rows).length > 0
  if (!asker || !mayProposeRebuild(rows) || hasOpenPlan) return []
  const steps = isInboxTooFull(rows)
  let step = steps.next()
  while (!step.done) {
    await pause()
    step = steps.next()
  }
  if (!step.value) return []
  const reason = 'At least a third of your notes are in the Inbox alone.'
  return [{ act: { opType: 'rebuild_library', payload: { reason } }, mayActAlone: false }]
}
