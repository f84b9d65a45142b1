import { once } from 'node:events'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import { commonPrefix, commonSuffix } from '@fendles/core/text-merge/diff/commonEnds'
import { createTurns } from '../../people/turns'
import { type Merged, mergeSides, type Sides } from './mergeSides'

/** In characters that have to be compared. So few take no longer than a trip to a thread. */
const MOST_AT_ONCE = 10_000

/** Says that an operation needs a merge which may take long: it has to be tried again with it. */
export class MergeNeeded extends Error {
  override name = 'MergeNeeded'
  constructor(readonly sides: Sides) {
    super('This merge may take long.')
  }
}

// Of the whole process, like its processors. Idle threads don't keep it from ending.
const inTurn = createTurns()
const idle: Worker[] = []

/**
 * The merges that one push needs. Operations run on the thread that answers everybody, within a
 * transaction that can't wait. So they only merge what is quick; the rest is merged in threads of
 * its own, for the next try.
 */
export function longMerges(account: string) {
  const done: { sides: Sides; finish: () => Merged }[] = []
  return {
    merge(sides: Sides): Merged {
      if (isQuick(sides)) return mergeSides(sides)
      const known = done.find((one) => isSame(one.sides, sides))
      if (!known) throw new MergeNeeded(sides)
      return known.finish()
    },
    async prepare(sides: Sides): Promise<void> {
      const finish = await inTurn(account, () => mergeApart(sides)).then(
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

async function mergeApart(sides: Sides): Promise<Merged> {
  const thread = idle.pop() ?? startThread()
  thread.ref()
  thread.postMessage(sides)
  const [merged] = await once(thread, 'message')
  thread.unref()
  idle.push(thread)
  return merged
}

function startThread(): Worker {
  const loader = ['--import', import.meta.resolve('tsx')]
  return new Worker(join(import.meta.dirname, 'mergeThread.ts'), { execArgv: loader })
}

function isQuick({ base, stored, wanted }: Sides): boolean {
  const length = stored.length + wanted.length
  if (stored !== base) return length + (base?.length ?? 0) <= MOST_AT_ONCE
  // Most texts change on one side only, and at one place.
  const start = commonPrefix(stored, wanted)
  const end = commonSuffix(stored, wanted, Math.min(stored.length, wanted.length) - start)
  return length - 2 * (start + end) <= MOST_AT_ONCE
}

function isSame(a: Sides, b: Sides): boolean {
  return a.base === b.base && a.stored === b.stored && a.wanted === b.wanted
}
