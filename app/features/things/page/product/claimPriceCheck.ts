import type { ThingId } from '@fendles/core/ids/recordId'

const GAP_MS = 3_600_000
const REMEMBERED = 500

/** When each product's price was last checked without being asked for, the latest at the end. */
const checks = new Map<ThingId, number>()

/** Whether a price may be checked by itself now: once in an hour for each product. */
export function claimPriceCheck(thingId: ThingId, now: number): boolean {
  const last = checks.get(thingId)
  if (last !== undefined && now - last < GAP_MS) return false
  checks.delete(thingId)
  const [oldest] = checks.keys()
  if (checks.size >= REMEMBERED && oldest !== undefined) checks.delete(oldest)
  checks.set(thingId, now)
  return true
}
