import type { FendleId } from '../ids/recordId'

export type FendlePathNode = { id: FendleId; name: string; parentId: FendleId | null }

export type FendleIndex = ReadonlyMap<string, FendlePathNode>

export function buildFendleIndex(fendles: readonly FendlePathNode[]): FendleIndex {
  return new Map(fendles.map((fendle) => [fendle.id, fendle]))
}

/** From the top-level fendle down to this one. Empty if the index doesn't have it. */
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

/** "Travel › Japan" */
export function fendlePathWording(index: FendleIndex, fendleId: FendleId): string {
  const names = pathToFendle(index, fendleId).map(({ name }) => name)
  return names.join(' › ')
}
