import type { FendlePathNode } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { type FendlePigment, pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'

type ColouredTree = FendleTree<FendlePathNode & { color: string | null }>

/** Fendles have the colour of their top-level fendle. Null if that is missing or has no colour. */
export function fendlePigment(tree: ColouredTree, id: FendleId): FendlePigment | null {
  return pigmentOfStoredColour(tree.rootOf(id)?.color ?? null)
}
