import { isoNow } from '@fendles/core/dates/rowTime'
import { fendleLevelsProblem } from '@fendles/core/fendles/fendleLevels'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { derivedId } from '@fendles/core/ids/derivedId'
import type { FendleId } from '@fendles/core/ids/recordId'
import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { fendles } from '@fendles/core/schema/fendleTables'
import { cutText } from '@fendles/core/values/cutText'
import { once } from '@fendles/core/values/once'
import { inboxIdOf } from '../operations/fendleDeletion'
import { levelsWith } from '../operations/fendleLevels'
import { createFendle } from '../operations/fendleOperations'
import { type Fendle, liveFendle, resolveTwinId } from '../operations/fendleTwins'
import type { AccountRows } from '../storage/accountRows'

export type FolderFendles = ReturnType<typeof createFolderFendles>

type Filing = { fendleId: FendleId; by: 'user' | 'llm' }

/**
 * Finds or creates a fendle for each folder of an imported batch, with the same nesting. Keeps the fendles in memory,
 * so use it for one transaction only.
 */
export function createFolderFendles(rows: AccountRows, batchId: string) {
  const fendlesByPath = new Map<string, Fendle | null>()
  const inboxId = once(() => inboxIdOf(rows))

  function fendleAt(names: readonly string[]): Fendle | null {
    const path = JSON.stringify(names)
    const found = fendlesByPath.get(path) ?? findOrMake(names, path)
    fendlesByPath.set(path, found)
    return found
  }

  function findOrMake(names: readonly string[], path: string): Fendle | null {
    const name = names.at(-1)
    if (name === undefined) return null
    const parent = fendleAt(names.slice(0, -1))
    // The Inbox can't contain other fendles, so the folders inside it move up a level.
    if (parent && isInbox(parent)) return fendleAt([name])
    // Derived from the path, so that the same fendle is found after a restart, even if it was renamed.
    const id = derivedId<FendleId>(`fendles:import:${batchId}:${path}`)
    if (!rows.find(fendles, resolveTwinId(rows, id))) {
      // Somebody may have moved the parent so deep that it can't contain another level.
      if (fendleLevelsProblem(levelsWith(rows, parent?.id ?? null, [id]))) return parent
      const now = isoNow()
      const made = { name: cutText(name, NAME_MAX_LENGTH), parentId: parent?.id ?? null }
      createFendle({ rows, now, madeAt: now }, id, made)
    }
    // Somebody may have deleted the fendle in the meantime.
    return liveFendle(rows, id) ?? parent
  }

  return {
    /**
     * `paths` is JSON with the paths of the folders that the note was in, such as `[["Travel","Rome"],["Food"]]`. Notes
     * outside all folders go to the Inbox. Filing by words would mix them with notes that the person had sorted.
     */
    filingsFor(paths: string): Filing[] {
      const found = (JSON.parse(paths) as string[][]).map(fendleAt).filter((one) => one !== null)
      const chosen = found.filter((fendle) => !isInbox(fendle))
      // Notes in the Inbox haven't been filed by a person.
      const by = chosen.length > 0 ? 'user' : 'llm'
      const ids = new Set((chosen.length > 0 ? chosen : found).map(({ id }) => id))
      const inbox = ids.size === 0 ? inboxId() : null
      if (inbox) ids.add(inbox)
      return [...ids].map((fendleId) => ({ fendleId, by }))
    },
  }
}

function isInbox({ parent_id, name }: Fendle): boolean {
  return isInboxFendle({ parentId: parent_id, name })
}
