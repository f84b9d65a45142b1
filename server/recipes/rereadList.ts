import { rereadSql } from '@fendles/core/recipes/service/rereadSql'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { RereadList } from '@fendles/core/wire/recipes'
import type { AccountRows } from '../storage/accountRows'

const LISTS = rereadSql((table) => Sql`AND ${table}.account = entities.account`)

/** Lists recipes whose notes have never been read, where reading failed, and where the person has to choose. */
export function rereadList(rows: AccountRows): RereadList {
  const idsOf = (condition: Sql) => rows.where(things, condition).map(({ id }) => id)
  return {
    remaining: idsOf(LISTS.remaining),
    failed: idsOf(LISTS.failed),
    review: idsOf(LISTS.review),
  }
}
