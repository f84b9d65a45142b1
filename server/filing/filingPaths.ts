import { buildFendleIndex, walkBreadcrumb } from '@fendles/core/fendles/fendlePaths'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'
import type { FendlePaths } from './bestFendle'

/** The way to each fendle that a note may go to. Nothing is about the Inbox, so it is on none. */
export function filingPaths(rows: AccountRows): FendlePaths {
  const all = rows
    .where(fendles, Sql`"deleted_at" IS NULL`)
    .map(({ id, name, parent_id: parentId }) => ({ id, name, parentId }))
  const index = buildFendleIndex(all)
  const withPaths = all.filter((fendle) => !isInboxFendle(fendle))
  return new Map(
    withPaths.map(({ id }) => {
      const way = walkBreadcrumb(index, id).filter((fendle) => !isInboxFendle(fendle))
      return [id, way.map((fendle) => fendle.id)]
    }),
  )
}
