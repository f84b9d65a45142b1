import {
  collapseWhitespace,
  foldCase,
  straightenApostrophes,
  withoutDotlessI,
} from '../ids/textFolding'
import { isWithinOneEdit } from '../values/isWithinOneEdit'

/** The form in which fendle names are compared: "Books " and "book" count as the same name. */
export function foldFendleName(name: string): string {
  const folded = withoutDotlessI(foldCase(straightenApostrophes(collapseWhitespace(name))))
  const isPlural = folded.length > 3 && folded.endsWith('s') && !folded.endsWith('ss')
  return isPlural ? folded.slice(0, -1) : folded
}

export function areNamesNearDuplicate(a: string, b: string): boolean {
  const one = foldFendleName(a)
  const other = foldFendleName(b)
  if (one === other) return true
  if (one === '' || other === '') return false
  // "Taxes 2025" isn't a typo of "Taxes 2024".
  if (numbersOf(one) !== numbersOf(other)) return false
  if (Math.max(one.length, other.length) >= 5 && isWithinOneEdit(one, other)) return true
  return shareMostWords(wordsOf(one), wordsOf(other))
}

function numbersOf(name: string): string {
  return name.replace(/\D+/g, ' ').trim()
}

function wordsOf(name: string): Set<string> {
  return new Set(name.split(/[\s\-_/]+/).filter((word) => word !== ''))
}

function shareMostWords(a: Set<string>, b: Set<string>): boolean {
  if (a.size < 2 && b.size < 2) return false
  const shared = [...a].filter((word) => b.has(word)).length
  return shared / (a.size + b.size - shared) >= 0.6
}
