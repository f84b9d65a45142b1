import type { OutboxOp } from '@fendles/core/wire/operations'
import { applyServerTicks } from '../checklists/applyServerTicks'
import type { HoldRule } from '../holdRule'
import { rowsTouchedByOp } from '../rowsTouchedByOp'
import type { SettleStep } from '../settleStep'
import { restoreRefusedTaskAction } from './restoreTaskAction'
import { clearTaskActionSnapshot } from './taskActionSnapshot'

/**
 * A task action ticks tasks and their checkboxes in notes. Later ticks of these tasks and later
 * changes to these notes wait for the server's response, because a refused tick is undone in the
 * task and in the note.
 */
export const taskActionOrder: HoldRule = {
  mustFollow(later, earlier) {
    if (earlier.entity !== 'task_action' || !isTickOrNote(later)) return false
    const rows = new Set(rowsTouchedByOp(earlier).map(({ id }) => id))
    return rowsTouchedByOp(later).some(({ id }) => rows.has(id))
  },
}

function isTickOrNote({ entity }: OutboxOp): boolean {
  return entity === 'task_action' || entity === 'item'
}

export const settleTaskAction: SettleStep = {
  async sent(tx, { entity, opId }, { taskDocuments = [] }) {
    if (entity !== 'task_action') return
    for (const receipt of taskDocuments) await applyServerTicks(tx, receipt)
    await clearTaskActionSnapshot(tx, opId)
  },
  async refused(tx, { entity, opId }) {
    if (entity === 'task_action') await restoreRefusedTaskAction(tx, opId)
  },
}
