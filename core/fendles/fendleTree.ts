import type { FendleId } from '../ids/recordId'
import { groupBy } from '../values/groupBy'
import { type FendlePathNode, pathToFendle } from './fendlePaths'

/** All fendles with their hierarchy. There are no loops or missing parents: `buildFendleTree` repairs them. */
export type FendleTree<Fendle extends FendlePathNode = FendlePathNode> = {
  byId: ReadonlyMap<string, Fendle>
  /** For null, the top-level fendles. Keeps the order given to `buildFendleTree`. */
  childrenOf(id: FendleId | null): readonly Fendle[]
  /** The top-level fendle that contains this one, or this one itself. Everything inside uses its colour. */
  rootOf(id: FendleId): Fendle | null
}

/**
 * Fendles whose parent is missing appear at the top level. If two devices moved two fendles into each other, one of the
 * two appears there as well. Otherwise nobody could find either of them.
 */
export function buildFendleTree<Fendle extends FendlePathNode>(
  fendles: readonly Fendle[],
): FendleTree<Fendle> {
  const stored = new Map(fendles.map((fendle) => [fendle.id, fendle]))
  const storedUnder = groupBy(fendles, ({ parentId }) => parentId)
  const rootIds = new Map<FendleId, FendleId>()
  const assignRoot = (id: FendleId, rootId: FendleId) => {
    if (rootIds.has(id)) return
    rootIds.set(id, rootId)
    for (const child of storedUnder.get(id) ?? []) assignRoot(child.id, rootId)
  }
  for (const { id, parentId } of fendles) {
    if (parentId === null || !stored.has(parentId)) assignRoot(id, id)
  }
  for (const { id } of fendles) {
    const top = rootIds.has(id) ? undefined : pathToFendle(stored, id)[0]
    if (top) assignRoot(top.id, top.id)
  }

  const rooted = fendles.map((fendle) =>
    rootIds.get(fendle.id) === fendle.id && fendle.parentId !== null
      ? { ...fendle, parentId: null }
      : fendle,
  )
  const byId = new Map(rooted.map((fendle) => [fendle.id, fendle]))
  const children = groupBy(rooted, ({ parentId }) => parentId)
  return {
    byId,
    childrenOf: (id) => children.get(id) ?? [],
    rootOf(id) {
      const rootId = rootIds.get(id)
      return (rootId && byId.get(rootId)) ?? null
    },
  }
}

export function subtreeIds(tree: FendleTree, id: FendleId): Set<FendleId> {
  const ids = new Set([id])
  // Iterating a Set also visits elements added during the loop.
  for (const parentId of ids) for (const child of tree.childrenOf(parentId)) ids.add(child.id)
  return ids
}

/** "Home › Garden". Distinguishes fendles with the same name in flat lists. */
export function fendlePathLabel(tree: FendleTree, id: string): string | null {
  const fendle = tree.byId.get(id)
  if (!fendle) return null
  const parent = fendle.parentId === null ? undefined : tree.byId.get(fendle.parentId)
  return parent ? `${parent.name} › ${fendle.name}` : fendle.name
}
