import { join } from 'node:path'
import type { AccountId } from '@fendles/core/ids/recordId'
import { commonPrefix, commonSuffix } from '@fendles/core/text-merge/diff/commonEnds'
import { createFairQueue } from '../../people/turns'
import { createThreads } from '../../threads'
import { type Merged, mergeSides, type Sides } from './mergeSides'

/** In characters that have to be compared. So few take no longer than a trip to a thread. */
const MAX_LENGTH_AT_ONCE = 10_000

/** Says that an operation needs a merge which may take long: it has to be tried again with it. */
export class MergeNeeded extends Error {
  override name = 'MergeNeeded'
  constructor(readonly sides: Sides) {
    super('This merge may take long.')
  }
}

// Of the whole process, like its processors.
const inTurn = createFairQueue()
const mergeApart = createThreads(join(import.meta.dirname, 'mergeThread.ts'))

/**
 * The merges that one push needs. Operations run on the thread that answers everybody, within a
 * transaction that can't wait. So they only merge what is quick; the rest is merged in threads of
 * its own, for the next try.
 */
export function longMerges(account: AccountId) {
  const done: { sides: Sides; finish: () => Merged }[] = []
  return {
    merge(sides: Sides): Merged {
      if (isQuick(sides)) return mergeSides(sides)
      const known = done.find((one) => isSame(one.sides, sides))
      if (!known) throw new MergeNeeded(sides)
      return known.finish()
    },
    async prepare(sides: Sides): Promise<void> {
      const finish = await inTurn(account, () => mergeApart<Merged>(sides)).then(
        (merged) => () => merged,
        // Fails the one operation that needs this merge, and not the whole push.
        (error) => () => {
          throw error
        },
      )
      done.push({ sides, finish })
    },
  }
}

function isQuick({ base, stored, wanted }: Sides): boolean {
  const length = stored.length + wanted.length
  if (stored !== base) return length + (base?.length ?? 0) <= MAX_LENGTH_AT_ONCE
  // Most texts change on one side only, and at one place.
  const start = commonPrefix(stored, wanted)
  const end = commonSuffix(stored, wanted, Math.min(stored.length, wanted.length) - start)
  return length - 2 * (start + end) <= MAX_LENGTH_AT_ONCE
}

function isSame(a: Sides, b: Sides): boolean {
  return a.base === b.base && a.stored === b.stored && a.wanted === b.wanted
}
