import { findNameAtEnd } from '@fendles/core/recipes/amounts/findNameAtEnd'
import { withoutPluralEnding } from '@fendles/core/recipes/amounts/plainWords'
import { wordsOf } from '@fendles/core/recipes/amounts/wordsOf'
import type { FoodRecord } from '@fendles/core/recipes/records/recordContents'
import type { Foods } from './foods'

const MAX_FOODS = 30
/** Longer queries are cut off. */
const MAX_QUERY_LENGTH = 200

/**
 * Finds foods whose names contain all these words or words that begin with them. The food that an ingredient of this
 * name would be matched to comes first ("courgettes", "large eggs"), then names that begin with the words.
 */
export function searchFoods({ all, byName }: Foods, written: string): FoodRecord[] {
  const query = written.slice(0, MAX_QUERY_LENGTH)
  const wanted = [...new Set(wordsOf(query))]
  if (wanted.length === 0) return []
  const found = all.flatMap(({ food, words }) => {
    let firstIndex = words.length
    for (const start of wanted) {
      const index = words.findIndex((word) => isMeant(word, start))
      if (index < 0) return []
      firstIndex = Math.min(firstIndex, index)
    }
    return { food, firstIndex }
  })
  const named = findNameAtEnd(query, byName)?.named
  const foods = found.toSorted((a, b) => a.firstIndex - b.firstIndex).map(({ food }) => food)
  return [...new Set(named ? [named, ...foods] : foods)].slice(0, MAX_FOODS)
}

function isMeant(word: string, start: string): boolean {
  return word.startsWith(start) || withoutPluralEnding(word) === withoutPluralEnding(start)
}
