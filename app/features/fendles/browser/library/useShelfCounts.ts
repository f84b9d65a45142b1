import { noteCountRead } from '@fendles/client/reads/noteLists'
import { openTaskCountRead } from '@fendles/client/reads/taskReads'
import { asOneRead } from '../../../../base/library/asOneRead'
import { type ReadResult, useRead } from '../../../../base/library/useRead'
import type { ShelfKind } from '../../../../parts/things/shelfNouns'
import { useThingShelves } from '../../../../parts/things/useThingShelves'

/** How much stands on each shelf of the library. */
export function useShelfCounts(): ReadResult<Map<ShelfKind, number>> {
  const things = useThingShelves()
  const notes = useRead(noteCountRead('all'))
  const tasks = useRead(openTaskCountRead())
  return {
    data: new Map<ShelfKind, number>([
      ...things.data.map(({ kind, count }) => [kind, count] as const),
      ['note', notes.data[0]?.count ?? 0],
      ['task', tasks.data[0]?.count ?? 0],
    ]),
    ...asOneRead(things, notes, tasks),
  }
}
