import { fendlePathWording } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'

export const TOP_LEVEL_LABEL = 'Top level'

export function parentPath(tree: FendleTree, parentId: FendleId | null): string {
  return parentId === null ? TOP_LEVEL_LABEL : fendlePathWording(tree.byId, parentId)
}
