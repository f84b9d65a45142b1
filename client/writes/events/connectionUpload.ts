import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { HoldRule } from '../holdRule'
import type { SettleStep } from '../settleStep'
import { CONNECTING_FACT } from './phoneCalendarFacts'

/**
 * Lets this phone read its calendar into the library once the server has allowed it. Another phone may have asked at
 * the same moment, and the server allows only one. If both read their calendars, every event could be added twice.
 */
export const settleConnecting: SettleStep = {
  async sent(tx, op) {
    const awaited = op.entity === 'connection' && (await readLibraryFact(tx, CONNECTING_FACT))
    if (awaited === op.opId) await writeLibraryFact(tx, CONNECTING_FACT, null)
  },
}

/**
 * Delays deleting the links between events and the phone's calendar until the server knows that the calendar is
 * disconnected. Until then, the phone still reads its calendar, and would add an event without a link as a new one.
 */
export const disconnectFirst: HoldRule = {
  mustFollow: (later, earlier) =>
    later.entity === 'synced_record' && later.op === 'delete' && earlier.entity === 'connection',
}
