import { type BrowserSort, sortSiblings } from '@fendles/app/parts/fendles/browserSort'
import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import { viewOfSearch } from '@fendles/core/fendles/fendleRows'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { groupBy } from '@fendles/core/values/groupBy'

/** One level of the tree as the person sees it: the fendles in one fendle, or those at the top. */
export type BrowserLevel = {
  parentId: string | null
  /** Sorted, and without those that a search hides. */
  rows: readonly Fendle[]
  /**
   * For rows that only hold what the search found: the fendles from just below the row down to the
   * one found.
   */
  matchPaths: ReadonlyMap<string, readonly Fendle[]>
  query: string
  /** Empty fendles fold away behind one line once there are several; a count of 0: none do. */
  emptyFold: { count: number; isOpen: boolean }
}

/** What the library says about all levels. */
export type BrowserLibrary = {
  tree: FendleTree<Fendle>
  /** Empty until the notes were counted for the first time. */
  counts: ReadonlyMap<string, number>
  /** These stay in sight without notes: new fendles, and those with tasks or saved things. */
  inUse: ReadonlySet<string>
}

/**
 * The Inbox is there from the start, and as long as it is empty it says nothing. Before the first
 * count it is taken for empty: a new person's page would change under their finger otherwise.
 */
export function hasFendles({ tree, counts }: BrowserLibrary): boolean {
  return [...tree.byId.values()].some(
    (fendle) => !isInboxFendle(fendle) || (counts.get(fendle.id) ?? 0) > 0,
  )
}

type LevelView = {
  parentId: FendleId | null
  query: string
  sort: BrowserSort
  isFoldOpen: boolean
}

/** Fewer empty fendles are no trouble, and a line in their place saves nothing. */
const FOLD_MIN = 3

export function browserLevel(
  library: BrowserLibrary,
  { parentId, query, sort, isFoldOpen }: LevelView,
): BrowserLevel {
  const { tree, counts } = library
  const search = viewOfSearch(tree, query)
  const children = tree.childrenOf(parentId)
  if (search) {
    const found = children.filter(({ id }) => search.isShown(id))
    const ways = found.filter(({ id }) => !search.isFound(id))
    return {
      parentId,
      query,
      rows: sortSiblings(found, sort, counts),
      matchPaths: new Map(ways.map(({ id }) => [id, pathToMatch(tree, id, search.isFound)])),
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
  const groups = groupBy(fendles, (fendle) => foldsAway(library, fendle))
  const [filled = [], empty = []] = [groups.get(false), groups.get(true)]
  const isWorthIt = empty.length >= FOLD_MIN && filled.length > 0
  return isWorthIt ? { filled, empty } : { filled: fendles, empty: [] }
}

function foldsAway({ counts, inUse }: BrowserLibrary, { id }: Fendle): boolean {
  return counts.get(id) === 0 && !inUse.has(id)
}

/** To the nearest match below; the first of those that are equally near. */
function pathToMatch(
  tree: FendleTree<Fendle>,
  id: FendleId,
  isFound: (id: string) => boolean,
): readonly Fendle[] {
  const waysInto = (parentId: FendleId, way: Fendle[]) =>
    tree.childrenOf(parentId).map((child) => ({ end: child, way: [...way, child] }))
  const ways = waysInto(id, [])
  // The list grows while one goes through it: level after level.
  for (const { end, way } of ways) {
    if (isFound(end.id)) return way
    ways.push(...waysInto(end.id, way))
  }
  return []
}
