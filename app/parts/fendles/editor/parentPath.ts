import { walkBreadcrumb } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'

/** What a fendle that lies in no other one lies in. */
export const TOP_LEVEL_LABEL = 'Top level'

/** "Home › Garden" for what a fendle lies in. */
export function parentPath(tree: FendleTree, parentId: FendleId | null): string {
  if (parentId === null) return TOP_LEVEL_LABEL
  return walkBreadcrumb(tree.byId, parentId)
    .map(({ name }) => name)
    .join(' › ')
}
