import { type AnyFendle, everyFendleRead } from '@fendles/client/reads/sharing/everyFendle'
import { buildFendleTree, type FendleTree } from '@fendles/core/fendles/fendleTree'
import { sharedByRows } from '../../base/library/sharedByRows'
import { type ReadResult, useRead } from '../../base/library/useRead'

export const everyTreeOf = sharedByRows<AnyFendle, FendleTree<AnyFendle>>(buildFendleTree)

/**
 * All fendles that the person sees, own ones and those of others: for names and colours. What only
 * one's own can do goes by `useFendleTree`.
 */
export function useEveryFendle(): ReadResult<FendleTree<AnyFendle>> {
  return useRead(everyFendleRead(), everyTreeOf)
}
