import { buildFendleIndex, walkBreadcrumb } from '@fendles/core/fendles/fendlePaths'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { liveFendles } from '../operations/liveFendles'
import type { AccountRows } from '../storage/accountRows'
import type { FendlePaths } from './bestFendle'

/** The way to each fendle that a note may go to. Nothing is about the Inbox, so it is on none. */
export function filingPaths(rows: AccountRows): FendlePaths {
  const index = buildFendleIndex(liveFendles(rows))
  const known = new Map<FendleId, readonly FendleId[] | undefined>()
  function pathTo(id: FendleId): readonly FendleId[] | undefined {
    const fendle = index.get(id)
    if (!fendle || isInboxFendle(fendle)) return undefined
    const way = walkBreadcrumb(index, id).filter((one) => !isInboxFendle(one))
    return way.map((one) => one.id)
  }
  return {
    // Most fendles have nothing in common with a note.
    get(id) {
      if (!known.has(id)) known.set(id, pathTo(id))
      return known.get(id)
    },
  }
}
