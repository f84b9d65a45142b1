import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { JSON_LIST_SQL, makeRead, type Read } from '@fendles/client/reads/makeRead'
import type { Table } from '@fendles/core/schema/defineTable'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { getOffer, isOffered, subscribeMessage, withdrawOffer } from '../frame/appMessage'
import { followRead } from './followRead'

/**
 * Hides the Undo message for a deletion when the rows have been restored in another way, for example from the list of
 * recently deleted items or on another device.
 */
export function withdrawUndoOnceRestored(
  client: LibraryClient,
  { name }: Table,
  ids: readonly string[],
): void {
  const sql = Sql`SELECT id FROM ${quoteIdent(name)} WHERE deleted_at IS NOT NULL AND id IN ${JSON_LIST_SQL}`
  withdrawUndoOnceEmpty(client, makeRead(sql, [JSON.stringify(ids)]))
}

/** Hides the current Undo message when `undoable` no longer has any rows. */
export function withdrawUndoOnceEmpty(client: LibraryClient, undoable: Read<unknown>): void {
  const offer = getOffer()
  if (offer === null) return
  const left = followRead(client, undoable)
  const stops = [
    left.subscribe(() => {
      if (left.isRead() && left.rows().length === 0) withdrawOffer(offer)
    }),
    subscribeMessage(() => {
      if (!isOffered(offer)) for (const stop of stops) stop()
    }),
  ]
}
