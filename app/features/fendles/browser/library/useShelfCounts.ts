import { combineReads } from '@fendles/app/base/library/combineReads'
import { type ReadResult, useRead } from '@fendles/app/base/library/useRead'
import type { ShelfKind } from '@fendles/app/parts/things/shelfNouns'
import { useThingShelves } from '@fendles/app/parts/things/useThingShelves'
import { noteCountRead } from '@fendles/client/reads/noteLists'
import { openTaskCountRead } from '@fendles/client/reads/taskReads'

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
    ...combineReads(things, notes, tasks),
  }
}
