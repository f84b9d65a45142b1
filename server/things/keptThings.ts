import type { ThingId } from '@fendles/core/ids/recordId'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'

/** The tables used by `keptThingSql`. It is written for devices, where these contain only one person's rows. */
const READ_TABLES = [
  Sql`entities`,
  Sql`items`,
  Sql`item_entities`,
  Sql`named_things`,
  Sql`entity_categories`,
  Sql`synced_records`,
]
const OWN_TABLES_SQL = joinSql(
  READ_TABLES.map(
    (table) => Sql`${table} AS (SELECT * FROM main.${table} WHERE account = :account)`,
  ),
)

const KEPT_SQL = Sql`WITH ${OWN_TABLES_SQL}
  SELECT id FROM entities AS e
  WHERE id IN (SELECT value FROM json_each(:ids)) AND ${keptThingSql(Sql`e`, 'sqlite')}`

/** Finds the things that the person keeps, as opposed to things that were only mentioned somewhere. */
export function keptThings(
  { db, account }: Pick<AccountRows, 'db' | 'account'>,
  ids: readonly ThingId[],
): Set<ThingId> {
  const found = prepared(db, KEPT_SQL).all({ account, ids: JSON.stringify(ids) })
  return new Set((found as { id: ThingId }[]).map(({ id }) => id))
}
