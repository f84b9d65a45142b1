import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { createChangedNotes } from '../jobs/changedNotes'
import { nextTurn } from '../jobs/nextTurn'
import { repeatInBackground } from '../jobs/repeatInBackground'
import { isAiAllowed } from '../people/personSettings'
import { accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import type { WakeUps } from '../sync/wakeUps'
import { createRelatedFinder } from './findRelated'
import { createDeleteSuggestions } from './suggestDeletes'
import { suggestMerges } from './suggestMerges'
import { createTermIndex } from './termIndex'
import { writeRelated } from './writeRelated'

/** How long a background update may delay requests. */
const SLICE_MS = 20
/** If indexing a large library takes longer, the request ends and the rest follows in the background. */
const MAX_WAIT_MS = 3000

export type Related = ReturnType<typeof createRelated>

/** Finds related notes, and suggests notes to merge or delete. */
export function createRelated(db: Database, wakeUps: WakeUps) {
  const terms = createTermIndex(db)
  const findRelated = createRelatedFinder(db, terms)
  const suggestDeletes = createDeleteSuggestions(db)
  const changed = createChangedNotes(db, Sql`related_changes`, [
    {
      table: Sql`items`,
      columns: Sql`title, content, enrichment, deleted_at`,
      noteColumn: Sql`id`,
    },
    { table: Sql`note_sources`, columns: Sql`author, media, deleted_at`, noteColumn: Sql`item_id` },
    { table: Sql`item_categories`, columns: Sql`deleted_at`, noteColumn: Sql`item_id` },
    { table: Sql`item_entities`, columns: Sql`deleted_at`, noteColumn: Sql`item_id` },
    { table: Sql`note_pairs`, columns: Sql`kind, deleted_at`, noteColumn: Sql`item_a` },
  ])

  function refresh(account: AccountId, noteId: NoteId): void {
    const context = { rows: accountRows(db, account), now: isoNow() }
    const related = findRelated(account, noteId)
    const ids = related.map(({ id }) => id)
    const gone = writeRelated(context, noteId, related)
    // Relations are mutual, so the lists of the other notes change too.
    for (const id of [...ids, ...gone]) writeRelated(context, id, findRelated(account, id))
    suggestMerges(context, noteId, ids)
  }

  /** Processes changes of a library until the given time. Returns whether all are done. */
  function follow(account: AccountId, end: number): boolean {
    return transaction(db, () => {
      // Indexes all changed notes first, because how rare a word is depends on all of them.
      if (!terms.catchUp(account, end)) return false
      const isDone = changed.processEach(account, end, (id) => refresh(account, id))
      if (isDone) suggestDeletes(account)
      return isDone
    })
  }

  function followAll(): boolean {
    const end = performance.now() + SLICE_MS
    return changed.takeTurns(end, (account) => {
      if (!isAiAllowed(db, account)) return true
      const isDone = follow(account, end)
      wakeUps.wake(account)
      return isDone
    })
  }

  return {
    /** Returns false if the update continues in the background. */
    async refreshNow(account: AccountId, noteId: NoteId): Promise<boolean> {
      const end = performance.now() + MAX_WAIT_MS
      const readSome = () => terms.catchUp(account, performance.now() + SLICE_MS)
      while (!transaction(db, readSome)) {
        if (performance.now() > end) {
          changed.add(account, noteId)
          return false
        }
        await nextTurn()
      }
      transaction(db, () => refresh(account, noteId))
      wakeUps.wake(account)
      return true
    },

    /** Processes changes in the background, including those left when the server last stopped. */
    start: () => repeatInBackground(followAll),
  }
}
