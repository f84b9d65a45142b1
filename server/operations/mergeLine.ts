import { planMerge } from '@fendles/core/text-merge/merge'

/**
 * A title or name that was changed on two sides since `base`. Null when both changed the same
 * words or wrote a name of their own: keeping both, as a longer text does, would make no name.
 */
export function mergeLine(line: { base: string; stored: string; wanted: string }): string | null {
  // Without a name there is nothing to bring together.
  if (line.stored === '' || line.wanted === '') return null
  const merge = planMerge(line.base, line.stored, line.wanted)
  const isOneLine = !/[\r\n]/.test(merge.result)
  const isClear = merge.keptBoth === 0 && merge.keptOther === 0 && isOneLine
  return isClear ? merge.result : null
}
