import { commonPrefix, commonSuffix } from './commonEnds'

type EqualMiddle = { oldFrom: number; newFrom: number; length: number }

const SEED_LENGTH = 80
const MIN_SEARCHED_LENGTH = 1000

/**
 * Finds one block of lines that makes up most of both texts. If the first paragraph moves to the
 * end, the block is everything else. Computing the shortest diff would take much longer.
 */
export function equalMiddle(oldText: string, newText: string): EqualMiddle | null {
  const longer = Math.max(oldText.length, newText.length)
  if (longer < MIN_SEARCHED_LENGTH) return null
  // A block that covers more than half of a text includes its centre.
  const oldSeed = oldText.indexOf('\n', oldText.length / 2)
  const seed = oldText.slice(oldSeed, oldSeed + SEED_LENGTH)
  const newSeed = oldSeed < 0 || seed.length < SEED_LENGTH ? -1 : newText.indexOf(seed)
  if (newSeed < 0 || newText.includes(seed, newSeed + 1)) return null

  const oldBefore = oldText.slice(0, oldSeed)
  const newBefore = newText.slice(0, newSeed)
  const start = oldSeed - commonSuffix(oldBefore, newBefore, Math.min(oldSeed, newSeed))
  const end = oldSeed + commonPrefix(oldText.slice(oldSeed), newText.slice(newSeed))
  const oldFrom = oldText.indexOf('\n', start) + 1
  const newFrom = newSeed + oldFrom - oldSeed
  const length = oldText.lastIndexOf('\n', end - 1) + 1 - oldFrom
  if (length * 2 <= longer) return null

  // The shortest diff only keeps the block for certain if it has more lines than the rest.
  const breaksAround = (text: string, from: number) =>
    countBreaks(text.slice(0, from)) + countBreaks(text.slice(from + length))
  const around = Math.max(breaksAround(oldText, oldFrom), breaksAround(newText, newFrom)) + 1
  const inside = countBreaks(oldText.slice(oldFrom, oldFrom + length), around + 1)
  return inside > around ? { oldFrom, newFrom, length } : null
}

export function countBreaks(text: string, max = Number.POSITIVE_INFINITY): number {
  let count = 0
  for (let at = text.indexOf('\n'); at >= 0 && count < max; at = text.indexOf('\n', at + 1)) {
    count++
  }
  return count
}
