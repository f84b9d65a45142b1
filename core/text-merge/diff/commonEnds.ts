/** How many code units the two texts share at their start. */
export function commonPrefix(a: string, b: string): number {
  const most = Math.min(a.length, b.length)
  let length = equalBlocks(a, b, most, isEqualFromStart)
  while (length < most && a.charCodeAt(length) === b.charCodeAt(length)) length++
  return length
}

/** How many they share at their end, at most the given number. */
export function commonSuffix(a: string, b: string, most: number): number {
  // After something was typed or deleted at one place, all the rest is equal.
  if (isEqualFromEnd(a, b, 0, most)) return most
  const aLast = a.length - 1
  const bLast = b.length - 1
  let length = equalBlocks(a, b, most, isEqualFromEnd)
  while (length < most && a.charCodeAt(aLast - length) === b.charCodeAt(bLast - length)) length++
  return length
}

type BlockTest = (a: string, b: string, from: number, to: number) => boolean

function isEqualFromStart(a: string, b: string, from: number, to: number): boolean {
  return a.slice(from, to) === b.slice(from, to)
}

function isEqualFromEnd(a: string, b: string, from: number, to: number): boolean {
  return a.slice(a.length - to, a.length - from) === b.slice(b.length - to, b.length - from)
}

const SMALLEST_BLOCK = 128

/**
 * Comparing slices is native and far quicker than a loop over characters, so blocks grow while
 * they are equal and shrink around the first difference. Less than the smallest block is left.
 */
function equalBlocks(a: string, b: string, most: number, isEqual: BlockTest): number {
  let length = 0
  let block = SMALLEST_BLOCK
  while (length + block <= most && isEqual(a, b, length, length + block)) {
    length += block
    block *= 4
  }
  while (block > SMALLEST_BLOCK) {
    block /= 4
    while (length + block <= most && isEqual(a, b, length, length + block)) length += block
  }
  return length
}
