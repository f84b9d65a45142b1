import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { type MergeResult, planMerge } from '@fendles/core/text-merge/merge'
import { planWithoutBase } from '@fendles/core/text-merge/mergeWithoutBase'
import { joinEdits } from '@fendles/core/text-merge/textEdits'
import { wellFormed } from '@fendles/core/text-merge/wellFormed'

/**
 * Writing each edit takes time and adds pieces to the note's document. Beyond this limit, neighbouring edits are
 * joined.
 */
const MAX_EDITS = 3000

/**
 * `stored` and `wanted` are two changed versions of `base`. If `base` is unknown (null), the merge
 * keeps all words of `stored`.
 */
export type Sides = { base: string | null; stored: string; wanted: string }

/** `edits` turn the stored text into `result`. */
export type Merged = MergeResult

export function mergeSides(sides: Sides): Merged {
  const merged = planSides(sides)
  return { ...merged, edits: joinEdits(sides.stored, merged.edits, MAX_EDITS) }
}

function planSides({ base, stored, wanted }: Sides): Merged {
  const noConflicts = { keptBoth: 0, keptOther: 0 }
  if (stored === base) {
    const result = wellFormed(wanted)
    return { ...noConflicts, result, edits: diffToEdits(stored, result) }
  }
  if (base === null) {
    return { ...noConflicts, ...planWithoutBase(stored, wanted, [[0, stored.length]]) }
  }
  return planMerge(base, stored, wanted)
}
