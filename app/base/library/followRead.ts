import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { Read } from '@fendles/client/reads/makeRead'

/** A live query for code outside of components. It only updates while somebody is subscribed. */
export function followRead<Row>(
  client: Pick<LibraryClient, 'live'>,
  { sql, params, ...options }: Read<Row>,
) {
  const live = client.live(sql, params, options)
  return {
    subscribe: live.subscribe,
    isRead: () => live.getSnapshot().state === 'ready',
    // The type is safe, because the statement comes from the same `Read`.
    rows: () => live.getSnapshot().rows as Row[],
  }
}
