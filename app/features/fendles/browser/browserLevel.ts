import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import { type FendleSort, sortSiblings } from '@fendles/app/parts/fendles/fendleSorts'
import { viewOfSearch } from '@fendles/core/fendles/fendleRows'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { groupBy } from '@fendles/core/values/groupBy'

/** One level of the tree as shown: the children of a fendle, or the fendles at the top. */
export type BrowserLevel = {
  parentId: string | null
  /** Sorted, without fendles that a search hides or that are folded away. */
  rows: readonly Fendle[]
  /**
   * The path from a row that doesn't match the search to a fendle below it that does. For example,
   * "France › Paris" for the row "Trips".
   */
  matchPaths: ReadonlyMap<string, readonly Fendle[]>
  query: string
  /** The line below the rows that shows or hides empty fendles. `count` is 0 if there is no such line. */
  emptyFold: { count: number; isOpen: boolean }
}

export type BrowserLibrary = {
  tree: FendleTree<Fendle>
  /** The number of notes by fendle. Empty until they have been counted. */
  counts: ReadonlyMap<string, number>
  /** Fendles that are never folded although they have no notes: new ones, and those with tasks or saved things. */
  inUse: ReadonlySet<string>
}

/**
 * Whether there is any fendle besides an empty Inbox, which always exists. An Inbox whose notes haven't been counted is
 * treated as empty.
 */
export function hasFendles({ tree, counts }: BrowserLibrary): boolean {
  return [...tree.byId.values()].some(
    (fendle) => !isInboxFendle(fendle) || (counts.get(fendle.id) ?? 0) > 0,
  )
}

type LevelView = {
  parentId: FendleId | null
  query: string
  sort: FendleSort
  isFoldOpen: boolean
}

/** Fewer empty fendles than this aren't folded, because that would hardly save any space. */
const MIN_FOLDED = 3

export function browserLevel(
  library: BrowserLibrary,
  { parentId, query, sort, isFoldOpen }: LevelView,
): BrowserLevel {
  const { tree, counts } = library
  const search = viewOfSearch(tree, query)
  const children = tree.childrenOf(parentId)
  if (search) {
    const found = children.filter(({ id }) => search.isShown(id))
    const onlyAncestors = found.filter(({ id }) => !search.isFound(id))
    return {
      parentId,
      query,
      rows: sortSiblings(found, sort, counts),
      matchPaths: new Map(
        onlyAncestors.map(({ id }) => [id, pathToMatch(tree, id, search.isFound)]),
      ),
      emptyFold: { count: 0, isOpen: isFoldOpen },
    }
  }
  const sorted = sortSiblings(children, sort, counts)
  const { filled, empty } = foldEmpty(library, sorted)
  return {
    parentId,
    query,
    rows: isFoldOpen ? [...filled, ...empty] : filled,
    matchPaths: new Map(),
    emptyFold: { count: empty.length, isOpen: isFoldOpen },
  }
}

function foldEmpty(library: BrowserLibrary, fendles: readonly Fendle[]) {
  const groups = groupBy(fendles, (fendle) => canBeFolded(library, fendle))
  const [filled = [], empty = []] = [groups.get(false), groups.get(true)]
  const isWorthIt = empty.length >= MIN_FOLDED && filled.length > 0
  return isWorthIt ? { filled, empty } : { filled: fendles, empty: [] }
}

function canBeFolded({ counts, inUse }: BrowserLibrary, { id }: Fendle): boolean {
  return counts.get(id) === 0 && !inUse.has(id)
}

/** The path to the closest matching fendle below. */
function pathToMatch(
  tree: FendleTree<Fendle>,
  id: FendleId,
  isFound: (id: string) => boolean,
): readonly Fendle[] {
  const pathsBelow = (parentId: FendleId, path: Fendle[]) =>
    tree.childrenOf(parentId).map((child) => ({ end: child, path: [...path, child] }))
  const paths = pathsBelow(id, [])
  // Breadth-first search: the list grows during the loop.
  for (const { end, path } of paths) {
    if (isFound(end.id)) return path
    paths.push(...pathsBelow(end.id, path))
  }
  return []
}
