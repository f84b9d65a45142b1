import type { FendlePathNode } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { type FendlePigment, pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'

type ColouredTree = FendleTree<FendlePathNode & { color: string | null }>

/** The colours of a fendle, which come from its top-level fendle. Null if that has none. */
export function fendlePigment(tree: ColouredTree, id: FendleId): FendlePigment | null {
  return pigmentOfStoredColour(tree.rootOf(id)?.color ?? null)
}
