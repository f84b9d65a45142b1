import { type LiveSnapshot, LOADING_SNAPSHOT } from '@fendles/client/database/liveQuery'
import type { Read } from '@fendles/client/reads/makeRead'
import { Sql } from '@fendles/core/schema/sql'
import { useSyncExternalStore } from 'react'
import { useTabSubscribed } from '../frame/tabs/tabQueries'
import { useClient } from './useClient'

export type ReadResult<Data> = {
  /** Of the rows that are there; of none while nothing has been read. */
  data: Data
  /** The rows are all there are. */
  isFetched: boolean
  isError: boolean
  refetch(): void
}

const NOTHING: Read<never> = { sql: Sql`SELECT 1 WHERE 0`, params: [] }

/**
 * Reads the library live, and makes of the rows what the screen draws. Null switches the read off.
 *
 *     const { data: notes, isFetched } = useRead(recentNotesRead(20))
 *     const { data: index } = useRead(fendleTreeRead(), buildFendleIndex)
 */
export function useRead<Row>(read: Read<Row> | null): ReadResult<Row[]>
export function useRead<Row, Data>(
  read: Read<Row> | null,
  make: (rows: Row[]) => Data,
): ReadResult<Data>
export function useRead<Row>(
  read: Read<Row> | null,
  // Written out here, it would keep the compiler from remembering what was made.
  make: (rows: Row[]) => unknown = asRead,
): ReadResult<unknown> {
  const { snapshot, readAgain } = useLive(read ?? NOTHING)
  const { state, rows, complete } = snapshot
  return {
    // Statement and rows come from one `Read`, which names what the rows are.
    data: make(rows as Row[]),
    isFetched: read !== null && state === 'ready' && complete,
    isError: state === 'error',
    refetch: readAgain,
  }
}

/**
 * What may be acted on: what leads to another page, closes one, deletes, or says that something is gone.
 * `useRead` begins with the rows of last time, which is right for drawing alone. Null until the library was read
 * anew; that there is nothing, one learns only once everything has downloaded.
 */
export function useFreshRead<Row>(read: Read<Row> | null): Row[] | null {
  const { state, rows, complete, stale } = useLive(read ?? NOTHING).snapshot
  const isKnown = state === 'ready' && !stale && (complete || rows.length > 0)
  return read !== null && isKnown ? (rows as Row[]) : null
}

/** A hidden tab doesn't follow the library; it shows what it had and reads again when it returns. */
function useLive({ sql, params, ...options }: Read<unknown>) {
  const client = useClient()
  const isShown = useTabSubscribed()
  const live = client.phase === 'ready' ? client.live(sql, params, options) : null
  const snapshot: LiveSnapshot = useSyncExternalStore(
    live && isShown ? live.subscribe : neverChanges,
    live ? live.getSnapshot : () => LOADING_SNAPSHOT,
  )
  return { snapshot, readAgain: live?.readAgain ?? doNothing }
}

const asRead = <Rows>(rows: Rows): Rows => rows
const doNothing = () => {}
const neverChanges = () => doNothing
