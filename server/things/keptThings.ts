import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import type { AccountRows } from '../storage/accountRows'
import { withOwnTablesSql } from '../storage/ownTables'
import { prepared } from '../storage/prepared'

/** The tables that `keptThingSql` reads. */
const TABLES = [
  Sql`entities`,
  Sql`items`,
  Sql`item_entities`,
  Sql`named_things`,
  Sql`entity_categories`,
  Sql`synced_records`,
]

const KEPT_SQL = Sql`${withOwnTablesSql(...TABLES)}
  SELECT id FROM entities AS e
  WHERE id IN (SELECT value FROM json_each(?2)) AND ${keptThingSql(Sql`e`)}`

/** Finds the things that are still needed, for example because a note refers to them. */
export function keptThings(
  { db, account }: Pick<AccountRows, 'db' | 'account'>,
  ids: readonly ThingId[],
): Set<ThingId> {
  const found = prepared(db, KEPT_SQL).all(account, JSON.stringify(ids))
  return new Set((found as { id: ThingId }[]).map(({ id }) => id))
}
