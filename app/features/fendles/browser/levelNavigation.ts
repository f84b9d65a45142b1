import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { BrowserSnapshot } from './browserState'

type Position = { snapshot: BrowserSnapshot; history: readonly BrowserSnapshot[] }

/** `back` and `forward` are undefined if there is nothing in that direction. Null means the top level. */
export function levelNavigation(tree: FendleTree, { snapshot, history }: Position) {
  const { parentId, selectedId } = snapshot
  const path = parentId === null ? [] : pathToFendle(tree.byId, parentId)
  const isThere = (id: string | null) => id === null || tree.byId.has(id)
  const cameFrom = history.findLast((past) => isThere(past.parentId))
  const above = path.at(-2)?.id ?? null
  const back = cameFrom ? cameFrom.parentId : above
  const canGoOn = selectedId !== null && tree.childrenOf(selectedId).length > 0
  return {
    /** From the top level down to the fendle whose children are shown. */
    path,
    back: parentId === null ? undefined : back,
    forward: canGoOn ? selectedId : undefined,
  }
}
