import { buildFendleIndex, pathToFendle } from '@fendles/core/fendles/fendlePaths'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { liveFendles } from '../operations/liveFendles'
import type { AccountRows } from '../storage/accountRows'
import type { FendlePaths } from './findBestFendle'

/** The path to each fendle. Empty for the Inbox, so that notes are never matched to it. */
export function filingPaths(rows: AccountRows): FendlePaths {
  const index = buildFendleIndex(liveFendles(rows).filter((fendle) => !isInboxFendle(fendle)))
  const cachedPaths = new Map<FendleId, readonly FendleId[]>()
  return {
    get(id) {
      const path = cachedPaths.get(id) ?? pathToFendle(index, id).map((fendle) => fendle.id)
      cachedPaths.set(id, path)
      return path
    },
  }
}
