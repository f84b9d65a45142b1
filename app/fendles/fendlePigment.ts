import type { FendlePathNode } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import {
  type FendlePigment,
  isCustomColour,
  pigmentOfStoredColour,
} from '@fendles/design/colour/fendleColour'
import { pigmentMark, type Theme } from '@fendles/design/theme/theme'

type ColouredTree = FendleTree<FendlePathNode & { color: string | null }>

/** The colours of a fendle: those of the one at the top of its branch. Null for one without. */
export function fendlePigment(tree: ColouredTree, id: string): FendlePigment | null {
  return pigmentOfStoredColour(tree.rootOf(id)?.color ?? null)
}

/** The small square before a fendle's name, as it stands out in light and dark. */
export function fendleMark(theme: Pick<Theme, 'mode'>, pigment: FendlePigment): string {
  return isCustomColour(pigment) ? pigment.pigment : pigmentMark(theme, pigment.station)
}
