import { saveReceiptEnd } from '@fendles/app/parts/notes/receipt/saveReceipt'
import type { SaveReceiptRecord } from '@fendles/app/parts/notes/receipt/saveReceiptRecord'
import type { RecentFiling } from '@fendles/client/reads/fendles/recentFilings'
import { DAY_MS } from '@fendles/core/dates/zones'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { at } from '@fendles/core/values/at'
import { groupBy } from '@fendles/core/values/groupBy'
import { count } from '@fendles/core/wording/count'
import { type DismissedReceipts, isDismissed } from './dismissedReceipts'

/** The notes that were put on a fendle while the person was away. */
export type FilingReceipt = {
  /** The id of the fendle. */
  id: string
  title: string
  fendleName: string
  filings: RecentFiling[]
}

type Away = {
  dismissed: DismissedReceipts
  backSince: Date
  /** After a save, a message already says where the saved notes were filed. Those filings aren't reported again. */
  lastSave: SaveReceiptRecord | null
}

/** The fendle with the latest filing is first. */
export function filingReceipts(
  filings: readonly RecentFiling[],
  { dismissed, backSince, lastSave }: Away,
): FilingReceipt[] {
  const isInEarlierReceipt = ({ noteId, filedAt }: RecentFiling) => {
    if (!lastSave) return false
    // When the message about an earlier save of this note disappeared.
    const toldBefore = lastSave.toldBefore[noteId]
    if (toldBefore !== undefined && Date.parse(filedAt) < Date.parse(toldBefore)) return true
    return lastSave.noteIds.includes(noteId) && Date.parse(filedAt) < saveReceiptEnd(lastSave)
  }
  const whileAway = filings.filter((filing) => {
    const { filedAt, fendleId } = filing
    const age = backSince.getTime() - Date.parse(filedAt)
    return (
      age >= 0 &&
      age < DAY_MS &&
      !isDismissed(dismissed, fendleId, filedAt) &&
      !isInEarlierReceipt(filing)
    )
  })
  return [...groupBy(whileAway, ({ fendleId }) => fendleId)].map(([id, group]) => {
    const { fendleName } = at(group, 0)
    return { id, title: `${fendleName} · filed ${filedWording(group)}`, fendleName, filings: group }
  })
}

function filedWording(filings: RecentFiling[]): string {
  return filings.length === 1 ? displayTitleOf(at(filings, 0)) : count(filings.length, 'note')
}
