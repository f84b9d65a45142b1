import { useRead } from '@fendles/app/base/library/useRead'
import { useFilterRoots } from '@fendles/app/parts/lists/useFilterRoots'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { openTaskFendlesRead, type TaskOnFendle } from '@fendles/client/reads/tasks/taskReads'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import { groupBy } from '@fendles/core/values/groupBy'
import { FendleFilterPicker } from '@fendles/design/pickers/FendleFilterPicker'
import { setTasksFendle, useTasksFendle } from './tasksFendle'

type Props = { visible: boolean; onClose(): void }

export function TasksFendlePicker({ visible, onClose }: Props) {
  const { data: tree } = useEveryFendle()
  const fendle = useTasksFendle()
  const { data: filings } = useRead(visible ? openTaskFendlesRead() : null)
  const counts = countTasksByFendle(filings, tree)
  const roots = useFilterRoots(counts, fendle?.id ?? null)
  return (
    <FendleFilterPicker
      visible={visible}
      onClose={onClose}
      roots={roots}
      noun="task"
      isAllSelected={fendle === null}
      onPick={setTasksFendle}
    />
  )
}

/** Includes the tasks on child fendles. */
function countTasksByFendle(
  filings: readonly TaskOnFendle[],
  tree: FendleTree,
): ReadonlyMap<string, number> {
  const counts = new Map<string, number>()
  for (const ofTask of groupBy(filings, ({ taskId }) => taskId).values()) {
    const paths = ofTask.flatMap(({ fendleId }) => pathToFendle(tree.byId, fendleId))
    // A task on two fendles counts only once for a parent fendle of both.
    for (const id of new Set(paths.map((fendle) => fendle.id))) {
      counts.set(id, (counts.get(id) ?? 0) + 1)
    }
  }
  return counts
}
