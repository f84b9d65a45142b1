import { collapseWhitespace } from '../ids/textFolding'
import { foldForSearch, matchesIn } from './evidence'
import { searchTerms } from './searchTerms'

/** For sorting: 0 for exactly the typed name, 1 for names with all typed words, 2 for partial matches, otherwise 3. */
export function rankOfName(name: string, text: string): number {
  if (foldForSearch(name) === foldForSearch(collapseWhitespace(text))) return 0
  const terms = searchTerms(text)
  const found = matchesIn(name, terms)
  const words = new Set(found.map(({ start, end }) => foldForSearch(name.slice(start, end))))
  if (terms.every((term) => words.has(term))) return 1
  return found.length > 0 ? 2 : 3
}
