import type { ThingId } from '@fendles/core/ids/recordId'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'

/** The rule is that of devices, where tables hold one person's rows. */
const READ_TABLES = [
  ...['entities', 'items', 'item_entities', 'named_things'],
  ...['entity_categories', 'synced_records'],
]
const OWN_TABLES_SQL = READ_TABLES.map(
  (table) => `${table} AS (SELECT * FROM main.${table} WHERE account = :account)`,
).join(', ')

const KEPT_SQL = `WITH ${OWN_TABLES_SQL}
  SELECT id FROM entities AS e
  WHERE id IN (SELECT value FROM json_each(:ids)) AND ${keptThingSql('e', 'sqlite')}`

/** Those of these things that the person keeps. The others were only found somewhere. */
export function keptThings(
  { db, account }: Pick<AccountRows, 'db' | 'account'>,
  ids: readonly ThingId[],
): Set<ThingId> {
  const found = prepared(db, KEPT_SQL).all({ account, ids: JSON.stringify(ids) })
  return new Set((found as { id: ThingId }[]).map(({ id }) => id))
}
