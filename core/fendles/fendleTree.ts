import type { FendleId } from '../ids/recordId'
import { groupBy } from '../values/groupBy'
import { type FendlePathNode, walkBreadcrumb } from './fendlePaths'

/** All fendles by their places. The parents in it are sound: every way up ends at the top. */
export type FendleTree<Fendle extends FendlePathNode = FendlePathNode> = {
  byId: ReadonlyMap<string, Fendle>
  /** Those directly in a fendle, or at the top for null, in the order in which they were given. */
  childrenOf(id: FendleId | null): readonly Fendle[]
  /** The fendle at the top of the branch, which gives its colour to all below. */
  rootOf(id: FendleId): Fendle | null
}

/**
 * A fendle whose parent is missing stands at the top. So does one of those that lie in each other,
 * as they can while two devices have yet to hear of each other: hidden, nobody could put it right.
 */
export function buildFendleTree<Fendle extends FendlePathNode>(
  fendles: readonly Fendle[],
): FendleTree<Fendle> {
  const stored = new Map(fendles.map((fendle) => [fendle.id, fendle]))
  const storedUnder = groupBy(fendles, ({ parentId }) => parentId)
  const rootIds = new Map<FendleId, FendleId>()
  const plant = (id: FendleId, rootId: FendleId) => {
    if (rootIds.has(id)) return
    rootIds.set(id, rootId)
    for (const child of storedUnder.get(id) ?? []) plant(child.id, rootId)
  }
  for (const { id, parentId } of fendles) {
    if (parentId === null || !stored.has(parentId)) plant(id, id)
  }
  for (const { id } of fendles) {
    const top = rootIds.has(id) ? undefined : walkBreadcrumb(stored, id)[0]
    if (top) plant(top.id, top.id)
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

/** The fendle and all that lie anywhere in it. */
export function subtreeIds(tree: FendleTree, id: FendleId): Set<FendleId> {
  const ids = new Set([id])
  // A set also gives what is added while one goes through it.
  for (const known of ids) for (const child of tree.childrenOf(known)) ids.add(child.id)
  return ids
}

/** "Home › Garden": what tells apart fendles of one name in a list without a tree. */
export function fendlePathLabel(tree: FendleTree, id: string): string | null {
  const fendle = tree.byId.get(id)
  if (!fendle) return null
  const parent = fendle.parentId === null ? undefined : tree.byId.get(fendle.parentId)
  return parent ? `${parent.name} › ${fendle.name}` : fendle.name
}
