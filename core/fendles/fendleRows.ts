import type { FendleId } from '../ids/recordId'
import { foldTypedName } from '../ids/textFolding'
import { type FendlePathNode, pathToFendle } from './fendlePaths'
import type { FendleTree } from './fendleTree'

export type FendleRow<Fendle extends FendlePathNode = FendlePathNode> = {
  fendle: Fendle
  depth: number
  /** Hidden fendles don't count. */
  hasChildren: boolean
  isOpen: boolean
}

type TreeView = {
  isOpen(id: string): boolean
  /** Hidden fendles also hide everything inside them. */
  isShown?(id: string): boolean
}

export function fendleRows<Fendle extends FendlePathNode>(
  tree: FendleTree<Fendle>,
  { isOpen, isShown = () => true }: TreeView,
): FendleRow<Fendle>[] {
  const shownIn = (id: FendleId | null) => tree.childrenOf(id).filter((child) => isShown(child.id))
  const rows: FendleRow<Fendle>[] = []
  const addRow = (fendle: Fendle, depth: number) => {
    const children = shownIn(fendle.id)
    const row = { fendle, depth, hasChildren: children.length > 0, isOpen: isOpen(fendle.id) }
    rows.push(row)
    if (row.isOpen) for (const child of children) addRow(child, depth + 1)
  }
  for (const top of shownIn(null)) addRow(top, 0)
  return rows
}

type SearchView = Required<TreeView> & {
  /** True if the fendle's own name matches, false if it is only shown as the path to a match. */
  isFound(id: string): boolean
}

/** Null for an empty search. */
export function viewOfSearch(tree: FendleTree, query: string): SearchView | null {
  const wanted = foldTypedName(query)
  if (wanted === '') return null
  const matchingIds = new Set<string>()
  const above = new Set<string>()
  for (const { id, name } of tree.byId.values()) {
    if (!foldTypedName(name).includes(wanted)) continue
    matchingIds.add(id)
    for (const step of pathToFendle(tree.byId, id).slice(0, -1)) above.add(step.id)
  }
  return {
    isFound: (id) => matchingIds.has(id),
    isOpen: (id) => above.has(id),
    isShown: (id) => matchingIds.has(id) || above.has(id),
  }
}
