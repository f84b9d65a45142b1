import { noteCountRead } from '@fendles/client/reads/noteLists'
import { openTaskCountRead } from '@fendles/client/reads/taskReads'
import { type ReadResult, useRead } from '../../../../base/library/useRead'
import type { ShelfKind } from '../../../../parts/things/shelfNouns'
import { useThingShelves } from '../../../../parts/things/useThingShelves'

/** How much stands on each shelf of the library. */
export function useShelfCounts(): ReadResult<Map<ShelfKind, number>> {
  const things = useThingShelves()
  const notes = useRead(noteCountRead())
  const tasks = useRead(openTaskCountRead())
  const reads = [things, notes, tasks]
  return {
    data: new Map<ShelfKind, number>([
      ...things.data.map(({ kind, count }) => [kind, count] as const),
      ['note', notes.data[0]?.count ?? 0],
      ['task', tasks.data[0]?.count ?? 0],
    ]),
    isFetched: reads.every(({ isFetched }) => isFetched),
    isError: reads.some(({ isError }) => isError),
    refetch: () => {
      for (const { refetch } of reads) refetch()
    },
  }
}
