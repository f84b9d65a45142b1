import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { createChangedNotes } from '../jobs/changedNotes'
import { keepLooking } from '../jobs/keepLooking'
import { nextTurn } from '../jobs/nextTurn'
import { isAiAllowed } from '../people/personSettings'
import { accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import type { WakeUps } from '../sync/wakeUps'
import { createRelatedFinder } from './findRelated'
import { createDeleteSuggestions } from './suggestDeletes'
import { suggestMerges } from './suggestMerges'
import { createTermIndex } from './termIndex'
import { writeRelated } from './writeRelated'

/** So short that nobody notices who waits for an answer meanwhile. */
const SLICE_MS = 20
/** Shorter than a device waits. The rest of a large library then follows by itself. */
const MAX_WAIT_MS = 3000

export type Related = ReturnType<typeof createRelated>

/** Keeps the notes that belong together, and proposes which ones to merge or delete. */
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
    // What belongs to the note has it in its own list too.
    for (const id of [...ids, ...gone]) writeRelated(context, id, findRelated(account, id))
    suggestMerges(context, noteId, ids)
  }

  /** Says whether all that changed in the library is done. */
  function follow(account: AccountId, end: number): boolean {
    return transaction(db, () => {
      // First all words, as a rare one is known only by the others.
      if (!terms.catchUp(account, end)) return false
      const isDone = changed.seeTo(account, end, (id) => refresh(account, id))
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
    /** Looks anew for the notes that belong with one. Says whether that is done. */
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

    /** Follows all changes of notes, also those from before the server stopped. */
    start: () => keepLooking(followAll),
  }
}
