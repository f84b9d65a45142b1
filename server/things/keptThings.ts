import type { ThingId } from '@fendles/core/ids/recordId'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'

/** `keptThingSql` reads these tables. It expects only one person's rows in them, as on a device. */
const TABLES = [
  Sql`entities`,
  Sql`items`,
  Sql`item_entities`,
  Sql`named_things`,
  Sql`entity_categories`,
  Sql`synced_records`,
]
const ACCOUNT_TABLES_SQL = joinSql(
  TABLES.map((table) => Sql`${table} AS (SELECT * FROM main.${table} WHERE account = :account)`),
)

const KEPT_SQL = Sql`WITH ${ACCOUNT_TABLES_SQL}
  SELECT id FROM entities AS e
  WHERE id IN (SELECT value FROM json_each(:ids)) AND ${keptThingSql(Sql`e`)}`

/** Finds the things that are still needed, for example because a note refers to them. */
export function keptThings(
  { db, account }: Pick<AccountRows, 'db' | 'account'>,
  ids: readonly ThingId[],
): Set<ThingId> {
  const found = prepared(db, KEPT_SQL).all({ account, ids: JSON.stringify(ids) })
  return new Set((found as { id: ThingId }[]).map(({ id }) => id))
}
