import { boxLinesOf, readBoxLine } from '../boxLine'
import { textLineAt } from '../textLines'
import type { TypedBatch } from '../typedBatch'
import type { LineTask } from './lineTask'

/**
 * If a line was removed, copies its latest words to its task, so that the task is found when the line is pasted again.
 * Keeps words that were still in the text, because offsets in `before` can be wrong if the person has typed more since.
 */
export function withTextBefore(
  tasks: readonly LineTask[],
  { batch, before }: { batch: TypedBatch; before: string },
): LineTask[] {
  const wasRemoved = ({ lineChar }: LineTask) => lineChar !== null && batch.wasRemoved(lineChar)
  if (!tasks.some(wasRemoved)) return [...tasks]
  const wordsBefore = new Set(boxLinesOf(before).map(({ words }) => words))
  return tasks.map((task) => {
    const { lineChar, anchor } = task
    const isKnown = anchor === null || wordsBefore.has(anchor.anchorText)
    if (isKnown || lineChar === null || !wasRemoved(task)) return task
    const offset = batch.offsetBefore(lineChar)
    const words = offset === null ? undefined : readBoxLine(textLineAt(before, offset))?.words
    return words ? { ...task, anchor: { ...anchor, anchorText: words } } : task
  })
}
