import { deviceFactRead } from '@fendles/client/reads/deviceFact'
import { recentFilingsRead } from '@fendles/client/reads/recentFilings'
import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { undoFilings } from '@fendles/client/writes/notes/undoFilings'
import { DAY_MS } from '@fendles/core/dates/zones'
import { at } from '@fendles/core/values/at'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { changeWithUndo } from '../../../base/frame/changeWithUndo'
import { succeedsOrTells } from '../../../base/frame/succeedsOrTells'
import { writeFact } from '../../../base/library/libraryFacts'
import { useClient } from '../../../base/library/useClient'
import { useRead } from '../../../base/library/useRead'
import { useLastSave } from '../../../parts/notes/receipt/useLastSave'
import { useBackSince } from '../useBackSince'
import { type FilingReceipt, filingReceipts } from './filingReceipts'

const SEEN_UNTIL = 'pref_home_receipt_ack'
/** A note may have waited for so long on a phone without a network. */
const LATE_DAYS = 7

/** What was filed while the person was away, and what they can do about it. */
export function useFilingReceipts() {
  const client = useClient()
  const backSince = useBackSince()
  // The same read for as long as the app runs: another one would start with nothing each time.
  const [read] = useState(() => {
    const daysBefore = (days: number) => new Date(Date.now() - days * DAY_MS)
    return recentFilingsRead({ filedAfter: daysBefore(1), madeAfter: daysBefore(LATE_DAYS) })
  })
  const filings = useRead(read)
  const seenUntil = useRead(deviceFactRead(SEEN_UNTIL), ([fact]) => fact?.value ?? null)
  const lastSave = useLastSave()
  const isRead = filings.isFetched && seenUntil.isFetched && lastSave.isFetched

  async function undo({ filings: undone, fendleName }: FilingReceipt): Promise<void> {
    await changeWithUndo({
      change: () => client.write(undoFilings, undone),
      undo: null,
      did: `Removed from ${fendleName}`,
      failed: whyNotUndone,
    })
  }

  async function dismiss(receipts: readonly FilingReceipt[]): Promise<void> {
    const times = receipts.flatMap(({ filings: seen }) => seen.map(({ filedAt }) => filedAt))
    const marking = writeFact(SEEN_UNTIL, at(times.sort(), times.length - 1), client)
    await succeedsOrTells(marking, failure({ verb: 'put that away' }))
  }

  const receipts = isRead
    ? filingReceipts(filings.data, {
        seenUntil: seenUntil.data,
        backSince,
        lastSave: lastSave.data,
      })
    : []
  return { receipts, undo, dismiss }
}

function whyNotUndone(error: unknown): string {
  if (error instanceof FendleRuleError) return error.message
  return failure({ verb: 'undo', object: 'that filing' })
}
