import { recipeWithoutStrike, recipeWordsContain } from './plainWords'

type Ingredient = {
  name: string
  preparation: string | null
  /** Of an amount without a number: "a pinch". */
  wordsOnlyAmount: string
  optional: boolean
}

/** What a line says of an ingredient after its name, each thing once. */
export function recipeIngredientExtraWords(ingredient: Ingredient): string[] {
  const { name, preparation, wordsOnlyAmount, optional } = ingredient
  const kept: string[] = []
  for (const words of [
    recipeWithoutStrike(preparation ?? ''),
    wordsOnlyAmount.trim(),
    optional ? 'optional' : '',
  ]) {
    const isSaid = [name, ...kept].some((other) => recipeWordsContain(other, words))
    if (words !== '' && !isSaid) kept.push(words)
  }
  return kept
}
