import { findNameAtEnd } from '@fendles/core/recipes/amounts/findNameAtEnd'
import { withoutPluralEnding } from '@fendles/core/recipes/amounts/plainWords'
import { wordsOf } from '@fendles/core/recipes/amounts/wordsOf'
import type { FoodRecord } from '@fendles/core/recipes/records/recordContents'
import type { Foods } from './foods'

const MAX_FOODS = 30
const MAX_QUERY_LENGTH = 200

/**
 * Finds foods whose names contain every word of the query. The end of a word can be missing, as in "oliv". If the query
 * describes an ingredient, such as "large eggs", its food ("Egg") comes first.
 */
export function searchFoods({ all, byName }: Foods, written: string): FoodRecord[] {
  const query = written.slice(0, MAX_QUERY_LENGTH)
  const wanted = [...new Set(wordsOf(query))]
  if (wanted.length === 0) return []
  const found = all.flatMap(({ food, words }) => {
    let firstIndex = words.length
    for (const start of wanted) {
      const index = words.findIndex((word) => isMatch(word, start))
      if (index < 0) return []
      firstIndex = Math.min(firstIndex, index)
    }
    return { food, firstIndex }
  })
  const named = findNameAtEnd(query, byName)?.named
  const foods = found.toSorted((a, b) => a.firstIndex - b.firstIndex).map(({ food }) => food)
  return [...new Set(named ? [named, ...foods] : foods)].slice(0, MAX_FOODS)
}

function isMatch(word: string, start: string): boolean {
  return word.startsWith(start) || withoutPluralEnding(word) === withoutPluralEnding(start)
}
