import { DAY_MS } from '@fendles/core/dates/zones'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'

/**
 * Maps the id of each dismissed receipt to the time of the last change that it reported. After a
 * later change, for example another note filed on the same fendle, the receipt is shown again.
 */
export type DismissedReceipts = Record<string, string>

const schema = z.record(z.string(), z.string()).catch({})

export function readDismissedReceipts(stored: string | null | undefined): DismissedReceipts {
  return schema.parse(parsedJson(stored ?? null))
}

export function isDismissed(dismissed: DismissedReceipts, id: string, time: string): boolean {
  const until = dismissed[id]
  return until !== undefined && time <= until
}

/** Adds `more`, and removes entries so old that their receipts aren't shown any more. */
export function addDismissed(
  dismissed: DismissedReceipts,
  more: DismissedReceipts,
  now: Date,
): DismissedReceipts {
  const entries = Object.entries({ ...dismissed, ...more })
  return Object.fromEntries(
    entries.filter(([, time]) => now.getTime() - Date.parse(time) < 2 * DAY_MS),
  )
}
