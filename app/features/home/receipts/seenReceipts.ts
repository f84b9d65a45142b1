import { DAY_MS } from '@fendles/core/dates/zones'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'

/** The receipts that the person has dismissed: by id, the time of the latest event in each of them. */
export type SeenReceipts = Record<string, string>

const schema = z.record(z.string(), z.string()).catch({})

export function readSeenReceipts(stored: string | null | undefined): SeenReceipts {
  return schema.parse(parsedJson(stored ?? null))
}

export function isSeen(seen: SeenReceipts, id: string, time: string): boolean {
  const until = seen[id]
  return until !== undefined && time <= until
}

/** Adds `more`, and removes entries so old that their receipts aren't shown any more. */
export function withSeen(seen: SeenReceipts, more: SeenReceipts, now: Date): SeenReceipts {
  const entries = Object.entries({ ...seen, ...more })
  return Object.fromEntries(
    entries.filter(([, time]) => now.getTime() - Date.parse(time) < 2 * DAY_MS),
  )
}
