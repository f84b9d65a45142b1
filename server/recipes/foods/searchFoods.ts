import { namedBy } from '@fendles/core/recipes/amounts/namedBy'
import { withoutPluralEnding } from '@fendles/core/recipes/amounts/plainWords'
import { wordsOf } from '@fendles/core/recipes/amounts/wordsOf'
import type { FoodRecord } from '@fendles/core/recipes/records/recordContents'
import type { Foods } from './foods'

const MOST = 30

/**
 * Foods with all these words, or their beginnings, in their names. First comes what an ingredient called
 * so is taken for ("courgettes", "large eggs"), then those that begin with the words.
 */
export function searchFoods({ all, byName }: Foods, query: string): FoodRecord[] {
  const wanted = wordsOf(query)
  if (wanted.length === 0) return []
  const found = all.flatMap((food) => {
    const words = wordsOf(food.name)
    const places = wanted.map((start) => words.findIndex((word) => isMeant(word, start)))
    return places.includes(-1) ? [] : { food, place: Math.min(...places) }
  })
  const named = namedBy(query, byName)?.named
  const foods = found.toSorted((a, b) => a.place - b.place).map(({ food }) => food)
  return [...new Set(named ? [named, ...foods] : foods)].slice(0, MOST)
}

function isMeant(word: string, start: string): boolean {
  return word.startsWith(start) || withoutPluralEnding(word) === withoutPluralEnding(start)
}
