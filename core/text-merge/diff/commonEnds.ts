export function commonPrefix(a: string, b: string): number {
  const max = Math.min(a.length, b.length)
  let length = equalBlocks(a, b, max, isEqualFromStart)
  while (length < max && a.charCodeAt(length) === b.charCodeAt(length)) length++
  return length
}

export function commonSuffix(a: string, b: string, max: number): number {
  // Usually something was typed or deleted in one place, and everything after it is equal.
  if (isEqualFromEnd(a, b, 0, max)) return max
  const aLast = a.length - 1
  const bLast = b.length - 1
  let length = equalBlocks(a, b, max, isEqualFromEnd)
  while (length < max && a.charCodeAt(aLast - length) === b.charCodeAt(bLast - length)) length++
  return length
}

type BlockTest = (a: string, b: string, from: number, to: number) => boolean

function isEqualFromStart(a: string, b: string, from: number, to: number): boolean {
  return a.slice(from, to) === b.slice(from, to)
}

function isEqualFromEnd(a: string, b: string, from: number, to: number): boolean {
  return a.slice(a.length - to, a.length - from) === b.slice(b.length - to, b.length - from)
}

const MIN_BLOCK_SIZE = 128

/**
 * Counts equal characters by comparing slices, which is much faster than comparing each character.
 * The caller counts the rest, which are fewer than `MIN_BLOCK_SIZE`.
 */
function equalBlocks(a: string, b: string, max: number, isEqual: BlockTest): number {
  let length = 0
  let block = MIN_BLOCK_SIZE
  while (length + block <= max && isEqual(a, b, length, length + block)) {
    length += block
    block *= 4
  }
  while (block > MIN_BLOCK_SIZE) {
    block /= 4
    while (length + block <= max && isEqual(a, b, length, length + block)) length += block
  }
  return length
}
