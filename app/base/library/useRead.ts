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
 * Reads the library live, and makes of the rows what the screen needs. Null switches the read off.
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

/** A hidden tab doesn't follow the library; it shows what it had and reads again when it returns. */
function useLive({ sql, params }: Read<unknown>) {
  const client = useClient()
  const isShown = useTabSubscribed()
  const live = client.phase === 'ready' ? client.live(sql, params) : null
  const snapshot: LiveSnapshot = useSyncExternalStore(
    live && isShown ? live.subscribe : neverChanges,
    live ? live.getSnapshot : () => LOADING_SNAPSHOT,
  )
  return { snapshot, readAgain: live?.readAgain ?? doNothing }
}

const asRead = <Rows>(rows: Rows): Rows => rows
const doNothing = () => {}
const neverChanges = () => doNothing
