import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'

export const TOP_LEVEL_LABEL = 'Top level'

export function parentPath(tree: FendleTree, parentId: FendleId | null): string {
  if (parentId === null) return TOP_LEVEL_LABEL
  return pathToFendle(tree.byId, parentId)
    .map(({ name }) => name)
    .join(' › ')
}
