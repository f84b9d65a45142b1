import { useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import type { FendleScope } from '@fendles/client/reads/fendles/fendlePage'
import { subtreeIds } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'

export function useFendleIds({ fendleId, onlyHere }: FendleScope): FendleId[] {
  const { data: tree } = useFendleTree()
  return onlyHere ? [fendleId] : [...subtreeIds(tree, fendleId)]
}
