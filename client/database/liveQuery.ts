import type { Sql } from '@fendles/core/schema/sql'
import { createListeners } from '@fendles/core/values/createListeners'
import type { Completeness } from './completeness'
import type { LibraryDatabase, SqlParams, SqlRow } from './port'
import type { ResultCache } from './resultCache'
import { rowsEqual } from './rowsEqual'
import { tablesRead } from './tablesRead'

export type LiveSnapshot = {
  state: 'loading' | 'ready' | 'error'
  rows: SqlRow[]
  /** False if rows may be missing. */
  complete: boolean
  error: Error | null
  /** The rows come from the cache or a synchronous read, and the first regular read hasn't ended yet. */
  stale: boolean
}

export const LOADING_SNAPSHOT: LiveSnapshot = {
  state: 'loading',
  rows: [],
  complete: false,
  error: null,
  stale: false,
}

type LiveQueryOptions = {
  db: LibraryDatabase
  completeness: Completeness
  cache: ResultCache
  sql: Sql
  params?: SqlParams
  /**
   * How long to wait after a change before reading again, so that several changes share a read. Keeps slow queries
   * from blocking other reads and writes.
   */
  throttleMs?: number
}

/** Rows that were read after their tables had finished downloading. */
const completeResults = new WeakSet<SqlRow[]>()

/** The state of one period in which the query has listeners. */
type Watch = {
  ended: boolean
  reading: boolean
  changed: boolean
  hasRead: boolean
  stops: (() => void)[]
}

export function liveQueryKey(sql: Sql, params: SqlParams = []): string {
  return `${sql}\n${JSON.stringify(params)}`
}

/** A query that runs again when its tables change. Active only while it has listeners. */
export class LiveQuery {
  readonly #options: LiveQueryOptions
  readonly #key: string
  readonly #tables: string[]
  readonly #listeners = createListeners()
  /** Dropped with the last listener to free memory. */
  #snapshot: LiveSnapshot | null = null
  #watch: Watch | null = null

  constructor(options: LiveQueryOptions) {
    this.#options = options
    this.#key = liveQueryKey(options.sql, options.params)
    this.#tables = tablesRead(options.sql)
  }

  getSnapshot = (): LiveSnapshot => {
    this.#snapshot ??= this.#initialSnapshot()
    return this.#snapshot
  }

  subscribe = (listener: () => void): (() => void) => {
    const stop = this.#listeners.subscribe(listener)
    this.#watch ??= this.#startWatch()
    return () => {
      stop()
      if (this.#listeners.isEmpty()) this.#endWatch()
    }
  }

  readAgain = (): void => {
    if (!this.#watch) return
    if (this.getSnapshot().state === 'error') this.#show({ state: 'loading', error: null })
    void this.#read(this.#watch)
  }

  #initialSnapshot(): LiveSnapshot {
    const { db, cache, sql, params = [] } = this.#options
    const rows = cache.get(this.#key) ?? db.readNow?.(sql, params)
    // Each query needs its own array. `#read` may mark it as complete, which must not affect other queries.
    if (!rows) return { ...LOADING_SNAPSHOT, rows: [] }
    return { state: 'ready', rows, complete: this.#isComplete(rows), error: null, stale: true }
  }

  #startWatch(): Watch {
    const { db, completeness } = this.#options
    const watch: Watch = {
      ended: false,
      reading: false,
      changed: false,
      hasRead: false,
      stops: [],
    }
    // Start listening first, so that no change after the first read is missed.
    watch.stops.push(
      db.onChange(this.#tables, () => void this.#read(watch)),
      completeness.subscribe(() => this.#checkComplete(watch)),
    )
    void this.#read(watch)
    return watch
  }

  #endWatch(): void {
    if (!this.#watch) return
    this.#watch.ended = true
    for (const stop of this.#watch.stops) stop()
    this.#watch = null
    this.#snapshot = null
  }

  #checkComplete(watch: Watch): void {
    const { state, rows } = this.getSnapshot()
    const mayBeIncomplete = this.#hasDownloaded() && !completeResults.has(rows)
    if (mayBeIncomplete && state !== 'error') void this.#read(watch)
    else this.#show({})
  }

  async #read(watch: Watch): Promise<void> {
    watch.changed = true
    if (watch.reading) return
    watch.reading = true
    const { db, cache, sql, params, throttleMs = 0 } = this.#options
    while (watch.changed) {
      if (watch.hasRead && throttleMs > 0) {
        await new Promise((resolve) => setTimeout(resolve, throttleMs))
      }
      if (watch.ended) return
      watch.changed = false
      watch.hasRead = true
      try {
        const hadDownloaded = this.#hasDownloaded()
        const rows = await db.getAll(sql, params)
        if (watch.ended) return
        // Doesn't call `getSnapshot`, because that might read the rows again with `readNow`.
        const currentRows = this.#snapshot?.rows ?? rows
        const result = rowsEqual(currentRows, rows) ? currentRows : rows
        if (hadDownloaded) completeResults.add(result)
        cache.set(this.#key, result)
        this.#show({ state: 'ready', rows: result, error: null, stale: false })
      } catch (error) {
        if (!watch.ended) this.#fail(error)
      }
    }
    watch.reading = false
  }

  #fail(error: unknown): void {
    const failure = error instanceof Error ? error : new Error(String(error))
    this.#show({ state: 'error', error: failure, stale: false })
  }

  #hasDownloaded(): boolean {
    return this.#options.completeness.isComplete(this.#tables)
  }

  #isComplete(rows: SqlRow[]): boolean {
    return completeResults.has(rows) && this.#hasDownloaded()
  }

  #show(change: Partial<LiveSnapshot>): void {
    const before = this.getSnapshot()
    const rows = change.rows ?? before.rows
    const after: LiveSnapshot = { ...before, ...change, complete: this.#isComplete(rows) }
    if (
      after.state === before.state &&
      after.rows === before.rows &&
      after.complete === before.complete &&
      after.error === before.error &&
      after.stale === before.stale
    ) {
      return
    }
    this.#snapshot = after
    this.#listeners.tell()
  }
}
