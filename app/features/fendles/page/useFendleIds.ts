import type { FendleScope } from '@fendles/client/reads/fendlePage'
import { subtreeIds } from '@fendles/core/fendles/fendleTree'
import { useFendleTree } from '../../../parts/fendles/fendleReads'

/** The fendles whose things the page shows. */
export function useFendleIds({ fendleId, onlyHere }: FendleScope): string[] {
  const { data: tree } = useFendleTree()
  return onlyHere ? [fendleId] : [...subtreeIds(tree, fendleId)]
}
