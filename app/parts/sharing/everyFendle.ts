import { type AnyFendle, everyFendleRead } from '@fendles/client/reads/sharing/everyFendle'
import { buildFendleTree, type FendleTree } from '@fendles/core/fendles/fendleTree'
import { cacheByRows } from '../../base/library/cacheByRows'
import { type ReadResult, useRead } from '../../base/library/useRead'

export const everyTreeOf = cacheByRows<AnyFendle, FendleTree<AnyFendle>>(buildFendleTree)

/**
 * All fendles that the person can see, including those shared by others. Use this for names and colours, and
 * `useFendleTree` for actions that only work with the person's own fendles.
 */
export function useEveryFendle(): ReadResult<FendleTree<AnyFendle>> {
  return useRead(everyFendleRead(), everyTreeOf)
}
