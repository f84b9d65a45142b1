import { useRead } from '@fendles/app/base/library/useRead'
import { useFendleCounts, useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { newFendlesRead } from '@fendles/client/reads/fendleReads'
import { useState } from 'react'
import type { BrowserLibrary } from './browserLevel'

const NEW_FOR_MS = 24 * 60 * 60 * 1000

/** The fendles as the browser needs them. */
export function useBrowserLibrary() {
  const [since] = useState(() => new Date(Date.now() - NEW_FOR_MS).toISOString())
  const { data: tree, ...fendles } = useFendleTree()
  const { data: counts, ...counted } = useFendleCounts()
  const { data: newFendleIds } = useRead(newFendlesRead(since), idsOf)
  const library: BrowserLibrary = { tree, counts, newFendleIds }
  return {
    library,
    // Without their counts, some rows would come and fold away again.
    isCounted: counted.isFetched || counted.isError,
    isFetched: fendles.isFetched,
    isError: fendles.isError,
    refetch: fendles.refetch,
  }
}

const idsOf = (rows: { id: string }[]): ReadonlySet<string> => new Set(rows.map(({ id }) => id))
