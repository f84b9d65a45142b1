import type { FendleId } from '../ids/recordId'

export type FendlePathNode = { id: FendleId; name: string; parentId: FendleId | null }

export type FendleIndex = ReadonlyMap<string, FendlePathNode>

/** What a list shows of the fendle that a note is on. */
type FendlePath = { rootFendleId: FendleId | null; leafName: string | null }

const NO_FENDLE_PATH: FendlePath = Object.freeze({ rootFendleId: null, leafName: null })

export function buildFendleIndex(fendles: readonly FendlePathNode[]): FendleIndex {
  return new Map(fendles.map((fendle) => [fendle.id, fendle]))
}

/** The fendles from the top down to this one; none when the index doesn't know it. */
export function walkBreadcrumb(index: FendleIndex, fendleId: FendleId): FendlePathNode[] {
  const path = new Set<FendlePathNode>()
  let fendle = index.get(fendleId)
  // Two devices can each move one fendle into the other, which leaves a loop.
  while (fendle && !path.has(fendle)) {
    path.add(fendle)
    fendle = fendle.parentId === null ? undefined : index.get(fendle.parentId)
  }
  return [...path].reverse()
}

export function fendlePathFromIndex(index: FendleIndex, fendleId: FendleId): FendlePath {
  const [root] = walkBreadcrumb(index, fendleId)
  if (!root) return NO_FENDLE_PATH
  return { rootFendleId: root.id, leafName: index.get(fendleId)?.name ?? null }
}
