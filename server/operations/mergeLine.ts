import { planMerge } from '@fendles/core/text-merge/merge'

/**
 * A title or name that was changed on two sides since `base`. Null when both changed the same
 * words: keeping both, as a longer text does, would make no name.
 */
export function mergeLine(line: { base: string; stored: string; wanted: string }): string | null {
  const merge = planMerge(line.base, line.stored, line.wanted)
  const isClear = merge.keptBoth === 0 && merge.keptOther === 0 && !merge.ambiguous
  return isClear ? merge.result : null
}
