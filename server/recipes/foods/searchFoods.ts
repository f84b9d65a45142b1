import { wordsOf } from '@fendles/core/recipes/amounts/ingredientSearch'
import type { FoodRecord } from '@fendles/core/recipes/records/recordContents'
import type { Foods } from './foods'

const MOST = 30

/** Foods with all these words, or their beginnings, in their names. Those that begin with them come first. */
export function searchFoods({ all }: Foods, query: string): FoodRecord[] {
  const wanted = wordsOf(query)
  if (wanted.length === 0) return []
  const found = all.flatMap((food) => {
    const words = wordsOf(food.name)
    const places = wanted.map((start) => words.findIndex((word) => word.startsWith(start)))
    return places.includes(-1) ? [] : { food, place: Math.min(...places) }
  })
  return found
    .toSorted((a, b) => a.place - b.place)
    .slice(0, MOST)
    .map(({ food }) => food)
}
