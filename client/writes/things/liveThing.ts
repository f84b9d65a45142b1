import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { type ThingKind, thingKindSchema } from '@fendles/core/things/thingKinds'
import type { LibraryReader } from '../../database/port'
import { storedObject } from '../../reads/storedJson'
import { ThingRuleError } from './thingRuleError'

export type LiveThing = Omit<StoredRow<typeof things>, 'kind' | 'attributes' | 'attribute_meta'> & {
  kind: ThingKind
  attributes: Record<string, unknown>
  attribute_meta: Record<string, unknown>
}

export async function findLiveThing(tx: LibraryReader, id: string): Promise<LiveThing | null> {
  const row = await tx.get<StoredRow<typeof things>>(
    Sql`SELECT * FROM ${quoteIdent(things.name)} WHERE id = ? AND deleted_at IS NULL`,
    [id],
  )
  return (
    row && {
      ...row,
      kind: thingKindSchema.catch('other').parse(row.kind),
      attributes: storedObject(row.attributes),
      attribute_meta: storedObject(row.attribute_meta),
    }
  )
}

export async function liveThing(tx: LibraryReader, id: string): Promise<LiveThing> {
  const thing = await findLiveThing(tx, id)
  if (!thing) throw new ThingRuleError('This item has changed since the screen opened.')
  return thing
}
