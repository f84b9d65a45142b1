import { readBoxLine } from '../boxLine'
import { textLineAt } from '../textLines'
import type { TypedBatch } from '../typedBatch'
import type { LineTask } from './lineTask'

/**
 * A line that was cut is known again by its words where it's pasted. What the task's link says of
 * them may be older than the last change from elsewhere, so they are read from the text before.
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
