import { at, intAt } from '../../values/at'
import { firstIndex } from '../../values/firstIndex'

/**
 * Returns the indices of a longest strictly increasing subsequence. If `values` are the new positions of lines, these are
 * the lines that stayed in order, and all others were moved.
 */
export function longestChain(values: readonly number[]): number[] {
  const endOfLength: number[] = []
  const previous = new Int32Array(values.length).fill(-1)
  values.forEach((value, index) => {
    const length = firstIndex(endOfLength, (end) => at(values, end) >= value)
    if (length > 0) previous[index] = at(endOfLength, length - 1)
    endOfLength[length] = index
  })
  return readBack(previous, endOfLength.at(-1) ?? -1)
}

/** Like `longestChain`, but for the highest total weight. All values must be different. */
export function heaviestChain(values: readonly number[], weights: readonly number[]): number[] {
  const count = values.length
  const ranks = new Int32Array(count)
  const ascending = values.map((_, index) => index).sort((a, b) => at(values, a) - at(values, b))
  ascending.forEach((index, rank) => {
    ranks[index] = rank + 1
  })
  const previous = new Int32Array(count).fill(-1)
  // Fenwick trees over the ranks, to find the heaviest chain that ends below a value.
  const bestTotal: number[] = new Array(count + 1).fill(0)
  const bestEnd = new Int32Array(count + 1).fill(-1)
  let heaviest = { total: 0, end: -1 }
  for (let index = 0; index < count; index++) {
    let total = 0
    for (let rank = intAt(ranks, index) - 1; rank > 0; rank &= rank - 1) {
      if (at(bestTotal, rank) <= total) continue
      total = at(bestTotal, rank)
      previous[index] = intAt(bestEnd, rank)
    }
    total += at(weights, index)
    if (total > heaviest.total) heaviest = { total, end: index }
    for (let rank = intAt(ranks, index); rank <= count; rank += rank & -rank) {
      if (total <= at(bestTotal, rank)) continue
      bestTotal[rank] = total
      bestEnd[rank] = index
    }
  }
  return readBack(previous, heaviest.end)
}

function readBack(previous: Int32Array, end: number): number[] {
  const chain: number[] = []
  for (let index = end; index >= 0; index = intAt(previous, index)) chain.push(index)
  return chain.reverse()
}
