import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { readClientState, removeClientState } from '../../database/clientState'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import type { HoldRule } from '../holdRule'
import type { SettleStep } from '../settleStep'
import { CONNECTING_FACT } from './phoneCalendarFacts'

/**
 * Lets this phone read its calendar into the library once the server has allowed it. Another phone may have asked at
 * the same moment, and the server allows only one. If both read their calendars, every event could be added twice.
 */
export const settleConnecting: SettleStep = {
  async sent(tx, op) {
    const awaited = op.entity === 'connection' && (await readClientState(tx, CONNECTING_FACT))
    if (awaited === op.opId) await removeClientState(tx, CONNECTING_FACT)
  },
}

/**
 * Delays deleting the links between events and the phone's calendar until the server knows that the calendar is
 * disconnected. Until then, the phone still reads its calendar, and would add an event without a link as a new one.
 */
export const disconnectFirst: HoldRule = {
  async findWaiting(db, ops) {
    const linkDeletions = ops.filter(isLinkDeletion).map(({ opId }) => opId)
    if (linkDeletions.length === 0) return new Set()
    const rows = await db.getAll<{ opId: string }>(
      Sql`SELECT op_id AS opId FROM bulk_ops WHERE op_id IN ${JSON_LIST_SQL}
        AND EXISTS (SELECT 1 FROM ${MAIN_OPS_SQL} WHERE entity = 'connection')`,
      [JSON.stringify(linkDeletions)],
    )
    return new Set(rows.map(({ opId }) => opId))
  },
}

function isLinkDeletion({ entity, op }: OutboxOp): boolean {
  return entity === 'synced_record' && op === 'delete'
}
