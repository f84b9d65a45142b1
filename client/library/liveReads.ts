import type { Sql } from '@fendles/core/schema/sql'
import { createCompleteness } from '../database/completeness'
import { LiveQuery, liveQueryKey } from '../database/liveQuery'
import type { LibraryDatabase, SqlParams } from '../database/port'
import { createResultCache } from '../database/resultCache'

/** Shares one live read between all screens that run the same query. */
export function createLiveReads(db: LibraryDatabase) {
  const reads = new Map<string, LiveQuery>()
  const completeness = createCompleteness(db)
  const cache = createResultCache()
  return {
    read(sql: Sql, params: SqlParams = [], options: { throttleMs?: number } = {}): LiveQuery {
      const key = liveQueryKey(sql, params)
      const read =
        reads.get(key) ?? new LiveQuery({ db, completeness, cache, sql, params, ...options })
      reads.set(key, read)
      return read
    },
    /** Call this after emptying the library, so that no screen opens with its old contents. */
    forgetResults: cache.clear,
  }
}
