import type { named_things } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { namedThingMatchSchema } from '@fendles/core/wire/namedThings'
import { z } from 'zod'

const addresses = z.array(z.string()).catch([])

/** The new status of a named thing. "none" if the person has rejected the link found for it. */
export function linkStatus(
  named: Pick<StoredRow<typeof named_things>, 'status' | 'match'>,
  rejected: unknown,
): string | null {
  const url = namedThingMatchSchema.safeParse(JSON.parse(named.match ?? '{}')).data?.url
  if (!url || named.status === 'looking') return named.status
  return addresses.parse(rejected).includes(url) ? 'none' : 'found'
}
