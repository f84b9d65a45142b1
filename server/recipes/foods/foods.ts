/*
 * Builds one list of foods from the USDA and Indian tables and keeps it for later calls. The
 * kitchen list picks foods from both tables by key and gives them everyday names and portions. The
 * remaining Indian foods follow without portions, while USDA foods that the list doesn't pick are
 * left out.
 */
import { plainName } from '@fendles/core/recipes/amounts/findNameAtEnd'
import { wordsOf } from '@fendles/core/recipes/amounts/wordsOf'
import type { FoodRecord } from '@fendles/core/recipes/records/recordContents'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { nextTurn } from '../../jobs/nextTurn'
import { readIndianFoods } from './indianFoods'
import { KITCHEN_FOODS } from './kitchenFoods'
import { usdaFoods } from './usdaFoods'

export type Foods = {
  /** Common cooking ingredients come first. */
  all: readonly { food: FoodRecord; words: readonly string[] }[]
  /** The keys are made by `plainName`. */
  byName: ReadonlyMap<string, FoodRecord>
}

/**
 * Holds the promise, not its result, so that calls made during the first read share it.
 */
let read: Promise<Foods> | undefined

export function foods(): Promise<Foods> {
  read ??= readFoods()
  return read
}

async function readFoods(): Promise<Foods> {
  const indian = await readIndianFoods()
  await nextTurn()
  const byKey = new Map<string, Omit<FoodRecord, 'portions'>>([
    ...usdaFoods.map((food) => [String(food.id), food] as const),
    ...indian.map(({ code, ...food }) => [code, food] as const),
  ])
  const byName = new Map<string, FoodRecord>()
  const kitchen = KITCHEN_FOODS.trim()
    .split('\n')
    .map((line) => {
      const [key = '', names = '', weights = ''] = line.split('|').map((part) => part.trim())
      const food = byKey.get(key)
      if (!food) throw new Error(`The food ${key} is in none of the tables.`)
      const foodNames = names.split(', ')
      const named = {
        ...food,
        name: startWithCapital(foodNames[0] ?? ''),
        portions: portionsIn(weights),
      }
      // All names of a line lead to the same record: "shallot" and "pearl onion" both give
      // Shallot, with its portions of 25 g and 10 g.
      for (const name of foodNames) byName.set(plainName(name), named)
      return named
    })
  const kitchenIds = new Set(kitchen.map(({ id }) => id))
  const others = indian.flatMap(({ code, ...food }) =>
    kitchenIds.has(food.id) ? [] : { ...food, portions: [] },
  )
  for (const food of others) {
    // Takes the first part of the name: "Mackerel", or "Turkey" from "Turkey, leg, with skin".
    const name = plainName(food.name.split(',', 1)[0] ?? '')
    // Names from the kitchen list win, then the first food in the table.
    if (!byName.has(name)) byName.set(name, food)
  }
  const all = [...kitchen, ...others].map((food) => ({ food, words: wordsOf(food.name) }))
  return { all, byName }
}

function portionsIn(weights: string): FoodRecord['portions'] {
  // Splitting an empty string gives one empty part, which would become a portion of NaN grams.
  if (weights === '') return []
  return weights.split(', ').map((weight) => {
    const [unit = '', grams] = weight.split(' ')
    return { amount: 1, unit, grams: Number(grams) }
  })
}
