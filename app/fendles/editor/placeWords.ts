import { walkBreadcrumb } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import { TOP_LEVEL_LABEL } from './TopLevelRow'

/** "Home › Garden" for what a fendle lies in. */
export function placeWords(tree: FendleTree, parentId: string | null): string {
  if (parentId === null) return TOP_LEVEL_LABEL
  return walkBreadcrumb(tree.byId, parentId)
    .map(({ name }) => name)
    .join(' › ')
}
