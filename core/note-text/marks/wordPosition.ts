import { isDigit, isSpacedLetter } from '../codePoints'

/**
 * Where a marker such as `++` is: at the edge of a word, inside a word, inside a word before a
 * digit ("C++17"), or between digits ("2*4").
 */
export type WordPosition = 'edge' | 'inside' | 'before-digit' | 'between-digits'

export function positionBetween(before: string, after: string): WordPosition {
  if (!isSpacedLetter(before) || !isSpacedLetter(after)) return 'edge'
  if (!isDigit(after)) return 'inside'
  return isDigit(before) ? 'between-digits' : 'before-digit'
}

/**
 * Whether two markers can format the text between them. In "un++believ++able" they can, because
 * both are in the same word. In "x==1 and y==2" they can't.
 */
export function canEnclose(open: WordPosition, close: WordPosition, isOneWord: boolean): boolean {
  if (open === 'between-digits' || close === 'between-digits') return false
  if (isOneWord) return true
  if (open === 'before-digit' || close === 'before-digit') return false
  return open === 'edge' || close === 'edge'
}
