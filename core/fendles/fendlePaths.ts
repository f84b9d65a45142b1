import type { FendleId } from '../ids/recordId'

export type FendlePathNode = { id: FendleId; name: string; parentId: FendleId | null }

export type FendleIndex = ReadonlyMap<string, FendlePathNode>

/** The top-level fendle that contains a fendle, and the fendle's own name. Both are null if it isn't in the index. */
type FendlePath = { rootFendleId: FendleId | null; leafName: string | null }

const NO_FENDLE_PATH: FendlePath = Object.freeze({ rootFendleId: null, leafName: null })

export function buildFendleIndex(fendles: readonly FendlePathNode[]): FendleIndex {
  return new Map(fendles.map((fendle) => [fendle.id, fendle]))
}

/** The path from the top-level fendle down to this one. Empty if the index doesn't have it. */
export function pathToFendle(index: FendleIndex, fendleId: FendleId): FendlePathNode[] {
  const path = new Set<FendlePathNode>()
  let fendle = index.get(fendleId)
  // If two devices move two fendles into each other at the same time, they form a loop.
  while (fendle && !path.has(fendle)) {
    path.add(fendle)
    fendle = fendle.parentId === null ? undefined : index.get(fendle.parentId)
  }
  return [...path].reverse()
}

export function fendlePathFromIndex(index: FendleIndex, fendleId: FendleId): FendlePath {
  const [root] = pathToFendle(index, fendleId)
  if (!root) return NO_FENDLE_PATH
  return { rootFendleId: root.id, leafName: index.get(fendleId)?.name ?? null }
}
