import { rereadSql } from '@fendles/core/recipes/service/rereadSql'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { RereadList } from '@fendles/core/wire/recipes'
import type { AccountRows } from '../storage/accountRows'

const LISTS = rereadSql((table) => Sql`AND ${table}.account = entities.account`)

/** Lists the recipes that were never read from their source, couldn't be read, or wait for review. */
export function rereadList(rows: AccountRows): RereadList {
  const idsOf = (condition: Sql) => rows.where(things, condition).map(({ id }) => id)
  return {
    remaining: idsOf(LISTS.remaining),
    failed: idsOf(LISTS.failed),
    review: idsOf(LISTS.review),
  }
}
