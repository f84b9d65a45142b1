import { join } from 'node:path'
import type { AccountId } from '@fendles/core/ids/recordId'
import { commonPrefix, commonSuffix } from '@fendles/core/text-merge/diff/commonEnds'
import { createFairQueue } from '../../people/createFairQueue'
import { createThreads } from '../../threads'
import { type Merged, mergeSides, type Sides } from './mergeSides'

/**
 * The maximum number of characters to compare on the main thread. For shorter texts, using another thread wouldn't be
 * faster.
 */
const MAX_LENGTH_AT_ONCE = 10_000

/** Thrown if an operation needs a merge that may be slow. The operation must be repeated once the merge is done. */
export class MergeNeeded extends Error {
  override name = 'MergeNeeded'
  constructor(readonly sides: Sides) {
    super('This merge may take long.')
  }
}

// One queue for all accounts, because it limits how many merges run at once.
const inTurn = createFairQueue()
const mergeApart = createThreads(join(import.meta.dirname, 'mergeThread.ts'))

/**
 * Runs the merges that a push needs. Operations run on the main thread, in a transaction that can't wait, so they
 * only do quick merges themselves. Longer ones run on other threads, and the operation is repeated afterwards.
 */
export function longMerges(account: AccountId) {
  const done: { sides: Sides; getResult: () => Merged }[] = []
  return {
    merge(sides: Sides): Merged {
      if (isQuick(sides)) return mergeSides(sides)
      const prepared = done.find((merge) => isSame(merge.sides, sides))
      if (!prepared) throw new MergeNeeded(sides)
      return prepared.getResult()
    },
    async prepare(sides: Sides): Promise<void> {
      const getResult = await inTurn(account, () => mergeApart<Merged>(sides)).then(
        (merged) => () => merged,
        // Only the operation that needs this merge fails, not the whole push.
        (error) => () => {
          throw error
        },
      )
      done.push({ sides, getResult })
    },
  }
}

function isQuick({ base, stored, wanted }: Sides): boolean {
  const length = stored.length + wanted.length
  if (stored !== base) return length + (base?.length ?? 0) <= MAX_LENGTH_AT_ONCE
  // Only `wanted` was changed. The merge skips the start and end that both texts have in common.
  const start = commonPrefix(stored, wanted)
  const end = commonSuffix(stored, wanted, Math.min(stored.length, wanted.length) - start)
  return length - 2 * (start + end) <= MAX_LENGTH_AT_ONCE
}

function isSame(a: Sides, b: Sides): boolean {
  return a.base === b.base && a.stored === b.stored && a.wanted === b.wanted
}
