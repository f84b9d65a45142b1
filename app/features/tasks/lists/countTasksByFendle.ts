import type { TaskOnFendle } from '@fendles/client/reads/taskReads'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import { groupBy } from '@fendles/core/values/groupBy'

/** Includes the tasks on child fendles. */
export function countTasksByFendle(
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
