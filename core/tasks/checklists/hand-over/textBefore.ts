import { readBoxLine } from '../boxLine'
import { textLineAt } from '../textLines'
import type { TypedBatch } from '../typedBatch'
import type { LineTask } from './lineTask'

/**
 * If a line was removed, copies its latest words to its task, so that the task is found when the line is pasted again.
 */
export function withTextBefore(
  tasks: readonly LineTask[],
  { batch, before }: { batch: TypedBatch; before: string },
): LineTask[] {
  return tasks.map((task) => {
    const { lineChar, anchor } = task
    if (lineChar === null || anchor === null || !batch.wasRemoved(lineChar)) return task
    const offset = batch.offsetBefore(lineChar)
    const words = offset === null ? undefined : readBoxLine(textLineAt(before, offset))?.words
    return words ? { ...task, anchor: { ...anchor, anchorText: words } } : task
  })
}
