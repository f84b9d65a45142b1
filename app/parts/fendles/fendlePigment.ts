import type { FendlePathNode } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { type FendlePigment, pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'

type ColouredTree = FendleTree<FendlePathNode & { color: string | null }>

/** Null if the fendle isn't in the tree, or its top-level fendle has no colour. */
export function fendlePigment(tree: ColouredTree, id: FendleId): FendlePigment | null {
  return pigmentOfStoredColour(tree.rootOf(id)?.color ?? null)
}
