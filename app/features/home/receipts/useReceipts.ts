import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { readFact, writeFact } from '@fendles/app/base/library/libraryFacts'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { fendleErrorWording } from '@fendles/app/parts/fendles/fendleErrors'
import { useLatestRuns } from '@fendles/app/parts/librarian/runs/useLatestRuns'
import { useOpenChangeSets } from '@fendles/app/parts/librarian/suggestions/openChangeSets'
import { useLastSave } from '@fendles/app/parts/notes/receipt/useLastSave'
import { recentFilingsRead } from '@fendles/client/reads/fendles/recentFilings'
import { libraryFactRead } from '@fendles/client/reads/libraryFactReads'
import { undoFilings } from '@fendles/client/writes/notes/undoFilings'
import { DAY_MS } from '@fendles/core/dates/zones'
import { at } from '@fendles/core/values/at'
import { failure } from '@fendles/core/wording/failure'
import { useState } from 'react'
import { useLastReturn } from '../useLastReturn'
import { confirmUndoRun } from './confirmUndoRun'
import {
  addDismissed,
  type DismissedReceipts,
  isDismissed,
  readDismissedReceipts,
} from './dismissedReceipts'
import { type FilingReceipt, filingReceipts } from './filingReceipts'
import {
  isCoveredByPass,
  lastPassWithChanges,
  type PassReceipt,
  passReceipt,
  shapeReceipt,
} from './librarianReceipts'

const DISMISSED = 'pref_home_receipt_ack'
/**
 * Only notes made within this time appear in receipts. It is longer than a day, because a note may wait on a phone
 * without a connection before it is filed.
 */
const MAX_NOTE_AGE_DAYS = 7

export type HomeReceipt = FilingReceipt | PassReceipt

export function useReceipts(now: Date) {
  const client = useClient()
  const backSince = useLastReturn()
  // Create the query once. A new one for each render would start without data every time.
  const [read] = useState(() => {
    const daysBefore = (days: number) => new Date(Date.now() - days * DAY_MS)
    return recentFilingsRead({
      filedAfter: daysBefore(1),
      madeAfter: daysBefore(MAX_NOTE_AGE_DAYS),
    })
  })
  const filings = useRead(read)
  const dismissedBefore = useRead(libraryFactRead(DISMISSED), ([fact]) =>
    readDismissedReceipts(fact?.value),
  )
  const lastSave = useLastSave()
  const { data: runs = [], isPending: isAsking } = useLatestRuns()
  const { data: changeSets = [] } = useOpenChangeSets()

  async function undo(receipt: HomeReceipt): Promise<void> {
    if ('changeSetId' in receipt) return confirmUndoRun(receipt.changeSetId)
    await changeWithMessage({
      change: () => client.write(undoFilings, receipt.filings),
      did: `Removed from ${receipt.fendleName}`,
      failed: (error) => fendleErrorWording(error, NOT_UNDONE),
    })
  }

  async function dismiss(dismissed: DismissedReceipts): Promise<void> {
    const marking = readFact(DISMISSED, client).then((stored) => {
      const all = addDismissed(readDismissedReceipts(stored), dismissed, new Date())
      return writeFact(DISMISSED, JSON.stringify(all), client)
    })
    await succeedsOrShowsError(marking, failure({ verb: 'put that away' }))
  }

  // Wait for the server's report on the Librarian's run. Otherwise the filings of that run would get receipts of their
  // own.
  const isRead = filings.isFetched && dismissedBefore.isFetched && lastSave.isFetched && !isAsking
  if (!isRead) return { receipts: [], shape: null, undo, dismiss }

  const changeSetIds = changeSets.map(({ id }) => id)
  const pass = passReceipt({ runs, changeSetIds, now })
  const lastPass = lastPassWithChanges(runs, now)
  const others = filingReceipts(
    filings.data.filter((filing) => !isCoveredByPass(lastPass, filing)),
    { dismissed: dismissedBefore.data, backSince, lastSave: lastSave.data },
  )
  const shape = shapeReceipt({ runs, now })
  return {
    receipts:
      pass && !isDismissed(dismissedBefore.data, pass.id, pass.endedAt)
        ? [pass, ...others]
        : others,
    shape:
      shape && !isDismissed(dismissedBefore.data, shape.changeSetId, shape.endedAt) ? shape : null,
    undo,
    dismiss,
  }
}

export function timeOf(receipt: HomeReceipt): string {
  // The latest filing is first.
  return 'changeSetId' in receipt ? receipt.endedAt : at(receipt.filings, 0).filedAt
}

const NOT_UNDONE = failure({ verb: 'undo', object: 'that filing' })
