import { useRead } from '@fendles/app/base/library/useRead'
import { useFendleCounts, useFendleTree, usePinned } from '@fendles/app/parts/fendles/fendleReads'
import { fendlesInUseRead } from '@fendles/client/reads/fendleCounts'
import { useState } from 'react'
import type { BrowserLibrary } from './browserLevel'

/** Empty fendles created within this time aren't folded away. */
const NEW_FOR_MS = 24 * 60 * 60 * 1000

export function useBrowserLibrary() {
  const [since] = useState(() => new Date(Date.now() - NEW_FOR_MS).toISOString())
  const { data: tree, ...fendles } = useFendleTree()
  const { data: counts, ...counted } = useFendleCounts()
  const { data: inUse, ...used } = useRead(fendlesInUseRead(since), idsOf)
  const pinned = usePinned()
  const library: BrowserLibrary = { tree, counts, inUse }
  return {
    library,
    // If shown earlier, the rows would move when empty fendles are folded or pins appear above.
    isComplete: [counted, used, pinned].every(({ isFetched, isError }) => isFetched || isError),
    isFetched: fendles.isFetched,
    isError: fendles.isError,
    refetch: fendles.refetch,
  }
}

const idsOf = (rows: { id: string }[]): ReadonlySet<string> => new Set(rows.map(({ id }) => id))
