import { Sql } from '@fendles/core/schema/sql'
import { change_sets, librarian_acts } from '../../storage/serverTables'
import { isInboxTooFull, mayProposeRebuild } from '../acts/rebuildProposal'
import type { Found, LibrarianWork } from './night'

/**
 * Suggests planning new fendles for the whole library if too many notes are only in the Inbox. Does
 * nothing without a language model, because only a model can make the plan.
 */
export async function findRebuild(night: LibrarianWork): Promise<Found[]> {
  const { rows, asker, pause } = night
  if (!asker || !mayProposeRebuild(rows) || isPlanWaiting(night)) return []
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

function isPlanWaiting({ rows }: LibrarianWork): boolean {
  return rows.where(change_sets, Sql`"source" = 'rebuild'`).some(({ id }) => {
    const open = Sql`"change_set_id" = ? AND "status" = 'proposed'`
    return rows.first(librarian_acts, { order: Sql`rowid`, limit: 1 }, open, id).length > 0
  })
}
