import { isDigit, isSpacedLetter } from '../codePoints'

/**
 * Where a sign stands in words: at the edge of one, inside one, inside one before a digit as in
 * "C++17", or between digits as in "2*4".
 */
export type WordPosition = 'edge' | 'inside' | 'before-digit' | 'between-digits'

export function positionBetween(before: string, after: string): WordPosition {
  if (!isSpacedLetter(before) || !isSpacedLetter(after)) return 'edge'
  if (!isDigit(after)) return 'inside'
  return isDigit(before) ? 'between-digits' : 'before-digit'
}

/**
 * Whether two signs can hold words between them. "un++believ++able" marks a part of a word, while
 * the signs of "x==1 and y==2" are the person's own.
 */
export function canEnclose(open: WordPosition, close: WordPosition, isOneWord: boolean): boolean {
  if (open === 'between-digits' || close === 'between-digits') return false
  if (isOneWord) return true
  if (open === 'before-digit' || close === 'before-digit') return false
  return open === 'edge' || close === 'edge'
}
