import { buildFendleIndex, pathToFendle } from '@fendles/core/fendles/fendlePaths'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { liveFendles } from '../operations/liveFendles'
import type { AccountRows } from '../storage/accountRows'
import type { FendlePaths } from './findBestFendle'

/** The Inbox has an empty path, so that no note is filed there because of its words. */
export function filingPaths(rows: AccountRows): FendlePaths {
  const index = buildFendleIndex(liveFendles(rows).filter((fendle) => !isInboxFendle(fendle)))
  const cachedPaths = new Map<FendleId, readonly FendleId[]>()
  return {
    // Computed on demand, because most fendles have no words in common with a note.
    get(id) {
      const path = cachedPaths.get(id) ?? pathToFendle(index, id).map((fendle) => fendle.id)
      cachedPaths.set(id, path)
      return path
    },
  }
}
