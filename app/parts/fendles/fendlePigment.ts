import type { FendlePathNode } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { type FendlePigment, pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'

type ColouredTree = FendleTree<FendlePathNode & { color: string | null }>

/** The colours of a fendle: those of the one at the top of its branch. Null for one without. */
export function fendlePigment(tree: ColouredTree, id: FendleId): FendlePigment | null {
  return pigmentOfStoredColour(tree.rootOf(id)?.color ?? null)
}
