import type { ThingId } from '@fendles/core/ids/recordId'

const MIN_CHECK_INTERVAL_MS = 3_600_000
const MAX_REMEMBERED = 500

/** When each product's price was last checked automatically, latest at the end. */
const checks = new Map<ThingId, number>()

/** Returns true at most once an hour per product. The caller then has to check its price. */
export function claimPriceCheck(thingId: ThingId, now: number): boolean {
  const last = checks.get(thingId)
  if (last !== undefined && now - last < MIN_CHECK_INTERVAL_MS) return false
  checks.delete(thingId)
  const [oldest] = checks.keys()
  if (checks.size >= MAX_REMEMBERED && oldest !== undefined) checks.delete(oldest)
  checks.set(thingId, now)
  return true
}
