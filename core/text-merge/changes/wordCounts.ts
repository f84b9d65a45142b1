import { cut } from './cutText'
import { isWordAt } from './itemText'

export type WordCounts = ReadonlyMap<string, number>

/** How often each word stands in a line; the tick of a box is not a word. */
export function wordCountsOf(line: string): WordCounts {
  const { keys } = cut(line)
  return addedUp(keys.filter((_, index) => isWordAt(keys, index)).map((key) => new Map([[key, 1]])))
}

export function addedUp(all: readonly WordCounts[]): WordCounts {
  const sum = new Map<string, number>()
  for (const counts of all) {
    for (const [word, count] of counts) sum.set(word, (sum.get(word) ?? 0) + count)
  }
  return sum
}

export function sharedOf(a: WordCounts, b: WordCounts): number {
  const [fewer, more] = a.size < b.size ? [a, b] : [b, a]
  let shared = 0
  for (const [word, count] of fewer) shared += Math.min(count, more.get(word) ?? 0)
  return shared
}
