import type { ThingId } from '@fendles/core/ids/recordId'
import { rereadSql } from '@fendles/core/recipes/service/rereadSql'
import type { RereadList } from '@fendles/core/wire/recipes'
import { makeRead, type Read } from '../reads/makeRead'

type Row = { recipeId: ThingId; list: keyof RereadList }

const SQL = Object.entries(rereadSql())
  .map(
    ([list, condition]) =>
      `SELECT id AS recipeId, '${list}' AS list FROM entities WHERE ${condition}`,
  )
  .join(' UNION ALL ')

/** What the server would list as still to be read anew, without asking it. */
export function recipesToRereadRead(): Read<Row> {
  return makeRead(SQL)
}

export function recipesToReread(rows: readonly Row[]): Required<RereadList> {
  const idsOf = (wanted: Row['list']) =>
    rows.filter(({ list }) => list === wanted).map(({ recipeId }) => recipeId)
  return { remaining: idsOf('remaining'), failed: idsOf('failed'), review: idsOf('review') }
}
