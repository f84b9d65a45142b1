// Nothing uses this yet.

import { account_layouts } from '@fendles/core/schema/fendleTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { isRecord } from '@fendles/core/values/recordOf'
import { decodeRow } from './decodeRow'
import { makeRead, type Read } from './makeRead'

type AccountLayoutRow = StoredRow<typeof account_layouts>

export function accountLayoutRead(name: string): Read<AccountLayoutRow> {
  return makeRead(Sql`SELECT * FROM account_layouts WHERE name = ? LIMIT 1`, [name])
}

export function accountLayoutValue([row]: readonly AccountLayoutRow[]): Record<
  string,
  unknown
> | null {
  const value = row && decodeRow(account_layouts, row).value
  return isRecord(value) ? value : null
}
