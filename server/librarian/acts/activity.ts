import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { compareTexts } from '@fendles/core/values/compareTexts'
import type { activityResponseSchema } from '@fendles/core/wire/librarian'
import type { AcceptedMerge } from '@fendles/core/wire/suggestions'
import type { z } from 'zod'
import { noteTitle } from '../../notes/noteTitle'
import type { AccountRows } from '../../storage/accountRows'
import { accepted_merges, librarian_acts } from '../../storage/serverTables'
import { createActWording } from './actWording'

/** Devices show the last 30 days. The extra days allow for time zones. */
const MAX_AGE_MS = 32 * DAY_MS
const PAGE_SIZE = 50

export function activityStart(): string {
  return isoNow(new Date(Date.now() - MAX_AGE_MS))
}

export function activityPage(
  rows: AccountRows,
  cursor: string | undefined,
): z.infer<typeof activityResponseSchema> {
  const [before = '~', lastId = ''] = cursor?.split(' ') ?? []
  const latest = { order: Sql`"applied_at" DESC, "id" DESC`, limit: PAGE_SIZE + 1 }
  const done = Sql`"applied_at" > ? AND ("applied_at", "id") < (?, ?)`
  const found = rows.first(librarian_acts, latest, done, activityStart(), before, lastId)
  const page = found.slice(0, PAGE_SIZE)
  const last = page.at(-1)
  const hasMore = found.length > PAGE_SIZE
  const { loggedChange } = createActWording(rows, [])
  return {
    entries: page.map(loggedChange),
    hasMore,
    nextCursor: hasMore && last ? `${last.applied_at} ${last.id}` : null,
  }
}

/** Includes merges that have been undone. */
export function acceptedMerges(rows: AccountRows): AcceptedMerge[] {
  const latest = rows
    .where(accepted_merges, Sql`"accepted_at" > ?`, activityStart())
    .sort((a, b) => compareTexts(b.accepted_at, a.accepted_at))
  return latest.flatMap((merge) => {
    const suggestion = rows.find(merge_suggestions, merge.id)
    const folded = suggestion && rows.find(notes, suggestion.candidate_item_id)
    const into = suggestion && rows.find(notes, suggestion.primary_item_id)
    if (!folded || !into) return []
    const first = { order: Sql`"created_at", "category_id"`, limit: 1 }
    const isFiled = Sql`"item_id" = ? AND "deleted_at" IS NULL`
    const [filing] = rows.first(noteFilings, first, isFiled, into.id)
    return [
      {
        id: merge.id,
        foldedTitle: noteTitle(rows, folded),
        intoTitle: noteTitle(rows, into),
        fendle: filing && rows.find(fendles, filing.category_id)?.name,
        acceptedAt: merge.accepted_at,
        undoneAt: merge.undone_at,
        undoable: merge.undone_at === null && into.deleted_at === null,
      },
    ]
  })
}
