import type { LibraryChange } from '@fendles/core/sharing/accessChange'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { LibraryReader } from '../../database/port'
import {
  readFendleMove,
  readFiling,
  readMergeDecision,
  readSuggestedFendle,
} from '../../reads/sharing/libraryChanges'
import { readPeopleAround } from '../../reads/sharing/whoSees'
import { isFendleMove } from '../notes/updateQueuedMoves'
import type { SettleStep } from '../settleStep'

/**
 * Adds `told` to changes that can show notes to others without filing them: everybody who will see the notes, as far
 * as the person knew. If a change was made offline, a fendle may have been shared in the meantime.
 */
export const tellWhoSees: SettleStep = {
  async bringUpToDate(tx, ops) {
    const current: OutboxOp[] = []
    for (const op of ops) {
      const change = await readChange(tx, op)
      current.push(change ? { ...op, told: await readPeopleAround(tx, change) } : op)
    }
    return current
  },
}

async function readChange(tx: LibraryReader, op: OutboxOp): Promise<LibraryChange | null> {
  if (op.entity === 'merge_decision') return readMergeDecision(tx, op.entityId)
  if (op.entity === 'suggestion_decision') return readSuggestedFendle(tx, op.entityId)
  if (isFendleMove(op)) {
    return readFendleMove(tx, { fendleId: op.entityId, intoId: op.payload.parentId ?? null })
  }
  const isRestore =
    op.entity === 'item' && op.op === 'upsert' && Object.keys(op.payload).length === 0
  return isRestore ? readFiling(tx, { noteIds: [op.entityId], added: [], leaving: [] }) : null
}
