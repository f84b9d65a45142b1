import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { Read } from '@fendles/client/reads/makeRead'

/** A live read for code outside screens. It has no rows before somebody listens. */
export function followRead<Row>(
  client: Pick<LibraryClient, 'live'>,
  { sql, params, ...options }: Read<Row>,
) {
  const live = client.live(sql, params, options)
  return {
    subscribe: live.subscribe,
    isRead: () => live.getSnapshot().state === 'ready',
    // Statement and rows come from one `Read`, which names what the rows are.
    rows: () => live.getSnapshot().rows as Row[],
  }
}
