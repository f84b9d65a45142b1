import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { listUnder } from '@fendles/core/values/listUnder'
import { isAboutDish } from './dishFacts'
import type { FoundIngredient } from './foundRecipe'
import { kitchenWords, saysMeasure, TALK } from './kitchenWords'
import type { TextLine } from './textLines'

const MIN_STEP_LENGTH = 20
/** More than a recipe keeps. */
const MAX_FOODS = 300

/** Names change their endings: "tomato", "tomatoes". In Chinese and Japanese, two letters are enough. */
const STEM = /(?=([\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]{2}))|(?<!\p{L})\p{L}{4}/gu
const stemsIn = (text: string) =>
  new Set(Array.from(text.toLowerCase().matchAll(STEM), ([stem, pair = stem]) => pair))

/** Instead of their names: "Combine the ingredients" */
export const ALL_OF_IT =
  /(?<!\p{L})(?:everything|it all|ingr[ée]dient\p{L}+|alles|zutaten|tout|todo|tutto)(?!\p{L})/iu

export type Foods = ReturnType<typeof foodsIn>

/** What the texts around a list of ingredients say of them. The first letters tell, in any language. */
export function foodsIn(ingredients: readonly FoundIngredient[]) {
  const lines = new Set(ingredients.map(({ text }) => text))
  const foods = new Map<string, FoundIngredient[]>()
  for (const line of ingredients.slice(0, MAX_FOODS)) {
    const { text, amount } = readIngredient(line, 'metric')
    // "Salt, pepper" are two.
    const name = amount.text === '' ? line.text : text
    for (const stem of stemsIn(name.replace(/\([^()]*\)/g, ''))) listUnder(foods, stem, line)
  }
  const countIn = (text: string) =>
    new Set([...stemsIn(text)].flatMap((stem) => foods.get(stem) ?? [])).size
  return {
    /** How many of them a text names. */
    countIn,

    /** "Ladle it into bowls with parsley.", not "I grow my own parsley." */
    areUsedIn: (text: string) => /[.!]$/.test(text) && !TALK.test(text) && countIn(text) > 0,

    /**
     * What a line between two steps is: a food of the list, another one, or null for a step. `number` is
     * that of the next step: "3 Slice the leeks" isn't about three of them.
     */
    kindOf({ text, isItem }: TextLine, number?: number): 'listed' | 'other' | null {
      if (lines.has(text)) return 'listed'
      const isNumbered = text.length >= MIN_STEP_LENGTH && text.startsWith(`${number} `)
      const isSentence = /[.!?:。！]$/.test(text) || saysMeasure(text) || kitchenWords(text) > 0
      if (!/^[\d\p{No}].*\p{L}{4}/u.test(text) || isNumbered || isSentence) return null
      if (countIn(text) > 0) return 'listed'
      const isFood = isItem || readAmount(text)?.amount.unit != null
      return isFood && !isAboutDish(text) ? 'other' : null
    },
  }
}
