import { readBoxLine } from '../boxLine'
import { textLineAt } from '../textLines'
import type { TypedBatch } from '../typedBatch'
import type { LineTask } from './lineTask'

/**
 * Updates the stored words of tasks whose lines were just removed, so that a line that was cut is recognized when it is
 * pasted again. The words in a task's link may be out of date, so they are taken from the text before the change.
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
