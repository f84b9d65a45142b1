import { buildFendleIndex, pathToFendle } from '@fendles/core/fendles/fendlePaths'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { liveFendles } from '../operations/liveFendles'
import type { AccountRows } from '../storage/accountRows'
import { type FendlePaths, INBOX } from './findBestFendle'

/** The path to each fendle. That of the Inbox is `INBOX`. */
export function filingPaths(rows: AccountRows): FendlePaths {
  const all = liveFendles(rows)
  const index = buildFendleIndex(all)
  const cachedPaths = new Map<FendleId, readonly FendleId[]>(
    all.filter(isInboxFendle).map(({ id }) => [id, [INBOX]]),
  )
  return {
    get(id) {
      const path = cachedPaths.get(id) ?? pathToFendle(index, id).map((fendle) => fendle.id)
      cachedPaths.set(id, path)
      return path
    },
  }
}
