import { buildFendleIndex, pathToFendle } from '@fendles/core/fendles/fendlePaths'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { liveFendles } from '../operations/liveFendles'
import type { AccountRows } from '../storage/accountRows'
import type { FendlePaths } from './findBestFendle'

/** The path to each fendle that a note may be filed on. Leaves out the Inbox. */
export function filingPaths(rows: AccountRows): FendlePaths {
  const index = buildFendleIndex(liveFendles(rows))
  const cachedPaths = new Map<FendleId, readonly FendleId[] | undefined>()
  function pathTo(id: FendleId): readonly FendleId[] | undefined {
    const fendle = index.get(id)
    if (!fendle || isInboxFendle(fendle)) return undefined
    const way = pathToFendle(index, id).filter((one) => !isInboxFendle(one))
    return way.map((one) => one.id)
  }
  return {
    // Computed on demand, because most fendles have no words in common with a note.
    get(id) {
      if (!cachedPaths.has(id)) cachedPaths.set(id, pathTo(id))
      return cachedPaths.get(id)
    },
  }
}
