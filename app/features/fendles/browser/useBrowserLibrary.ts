import { useRead } from '@fendles/app/base/library/useRead'
import { useFendleCounts, useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { fendlesInUseRead } from '@fendles/client/reads/fendleCounts'
import { useState } from 'react'
import type { BrowserLibrary } from './browserLevel'

const NEW_FOR_MS = 24 * 60 * 60 * 1000

/** Reads the data about fendles that the browser needs. */
export function useBrowserLibrary() {
  const [since] = useState(() => new Date(Date.now() - NEW_FOR_MS).toISOString())
  const { data: tree, ...fendles } = useFendleTree()
  const { data: counts, ...counted } = useFendleCounts()
  const { data: inUse, ...used } = useRead(fendlesInUseRead(since), idsOf)
  const library: BrowserLibrary = { tree, counts, inUse }
  return {
    library,
    // Wait for the counts. Otherwise some empty fendles would appear and then be folded.
    isCounted: [counted, used].every(({ isFetched, isError }) => isFetched || isError),
    isFetched: fendles.isFetched,
    isError: fendles.isError,
    refetch: fendles.refetch,
  }
}

const idsOf = (rows: { id: string }[]): ReadonlySet<string> => new Set(rows.map(({ id }) => id))
