import { z } from 'zod'
import type { named_things } from '../schema/noteTables'
import type { RowChanges, StoredRow } from '../schema/rowTypes'
import type { namedThingVerdictOpPayloadSchema } from '../wire/namedThings'

type Named = Pick<StoredRow<typeof named_things>, 'status' | 'rejected_urls'>
type Verdict = z.infer<typeof namedThingVerdictOpPayloadSchema>

/**
 * Returns the changes to a named thing after the person confirms or rejects its link, removes the named thing, or
 * undoes one of these decisions.
 */
export function namedThingAfter(
  named: Named,
  { verdict, url }: Verdict,
): RowChanges<typeof named_things> {
  const stored = z
    .array(z.string())
    .catch([])
    .parse(JSON.parse(named.rejected_urls ?? '[]'))
  const rejectedUrls = rejectedAfter(stored, { verdict, url })
  if (verdict !== 'cleared') {
    return {
      verdict,
      verdict_url: url ?? null,
      rejected_urls: rejectedUrls,
      decided_by: 'person',
    }
  }
  return {
    verdict: null,
    verdict_url: null,
    rejected_urls: rejectedUrls,
    decided_by: named.status === 'looking' ? null : 'finder',
  }
}

/**
 * Adds or removes `url`. The other URLs keep their order, because an undo is refused if
 * `rejected_urls` has changed since, even if only its order has.
 */
function rejectedAfter(stored: string[], { verdict, url }: Pick<Verdict, 'verdict' | 'url'>) {
  if (verdict === 'removed' || url === undefined) return stored
  if (verdict === 'rejected') return stored.includes(url) ? stored : [...stored, url]
  return stored.filter((rejected) => rejected !== url)
}
