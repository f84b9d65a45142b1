import { foldFendleName } from '@fendles/core/fendles/fendleNames'
import { type FendlePathNode, pathToFendle } from '@fendles/core/fendles/fendlePaths'
import { type FendleRow, fendleRows, viewOfSearch } from '@fendles/core/fendles/fendleRows'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'

export function pickerRows<Fendle extends FendlePathNode>(
  tree: FendleTree<Fendle>,
  query: string,
  isOpen: (id: string) => boolean,
): FendleRow<Fendle>[] {
  const search = viewOfSearch(tree, query)
  const isPickable = (id: string) => {
    const fendle = tree.byId.get(id)
    return fendle !== undefined && !isInboxFendle(fendle)
  }
  return fendleRows(tree, {
    isOpen: search?.isOpen ?? isOpen,
    isShown: (id) => isPickable(id) && (search?.isShown(id) ?? true),
  })
}

/** Null if the search is empty or a top-level fendle already has this name. */
export function nameToCreate(tree: FendleTree, query: string): string | null {
  const name = collapseWhitespace(query)
  const folded = foldFendleName(name)
  const isTaken = tree.childrenOf(null).some((top) => foldFendleName(top.name) === folded)
  return name === '' || isTaken ? null : name
}

/** The fendle that Return selects: the one with exactly this name, otherwise the first result. */
export function fendleToTake(tree: FendleTree, query: string): FendleId | null {
  const search = viewOfSearch(tree, query)
  const found = pickerRows(tree, query, () => false)
    .map(({ fendle }) => fendle)
    .filter(({ id }) => search?.isFound(id))
  const name = foldFendleName(query)
  return (found.find((fendle) => foldFendleName(fendle.name) === name) ?? found[0])?.id ?? null
}

export function fendlesAbove(tree: FendleTree, ids: readonly FendleId[]): Set<string> {
  const above = ids.flatMap((id) => pathToFendle(tree.byId, id).slice(0, -1))
  return new Set(above.map(({ id }) => id))
}

export type Suggestion = {
  id: FendleId
  reason: string
}

const MAX_SUGGESTED = 3

/** `similar` lists the fendles that contain similar notes, those with the most first. */
export function suggestedFendles(
  similar: readonly { fendleId: FendleId; noteCount: number }[],
  tree: FendleTree,
  currentIds: readonly string[],
): Suggestion[] {
  return similar
    .filter(({ fendleId }) => {
      const fendle = tree.byId.get(fendleId)
      return fendle && !isInboxFendle(fendle) && !currentIds.includes(fendleId)
    })
    .slice(0, MAX_SUGGESTED)
    .map(({ fendleId, noteCount }) => ({ id: fendleId, reason: reasonOf(noteCount) }))
}

function reasonOf(noteCount: number): string {
  return noteCount === 1 ? '1 note like this is here' : `${noteCount} notes like this are here`
}
