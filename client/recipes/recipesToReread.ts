import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { notesToReviewSql, rereadSql } from '@fendles/core/recipes/service/rereadSql'
import { joinSql, quoteText, Sql } from '@fendles/core/schema/sql'
import type { RereadList } from '@fendles/core/wire/recipes'
import { makeRead, type Read } from '../reads/makeRead'

type Row = { recipeId: ThingId; list: keyof RereadList }

const LISTS = rereadSql()

const RECIPES_SQL = joinSql(
  Object.entries(LISTS).map(
    ([list, condition]) =>
      Sql`SELECT id AS recipeId, ${quoteText(list)} AS list FROM entities WHERE ${condition}`,
  ),
  ' UNION ALL ',
)

/** Recipes whose source was never read or couldn't be read, and recipes that need a review. */
export function recipesToRereadRead(): Read<Row> {
  return makeRead(RECIPES_SQL)
}

export function recipesToReread(rows: readonly Row[]): Required<RereadList> {
  const idsOf = (wanted: Row['list']) =>
    rows.filter(({ list }) => list === wanted).map(({ recipeId }) => recipeId)
  return { remaining: idsOf('remaining'), failed: idsOf('failed'), review: idsOf('review') }
}

export function noteWithRecipeToReviewRead(): Read<{ noteId: NoteId }> {
  return makeRead(
    Sql`SELECT (${notesToReviewSql()}) AS noteId FROM entities WHERE ${LISTS.review} LIMIT 1`,
  )
}
