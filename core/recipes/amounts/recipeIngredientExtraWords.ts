import { recipeWithoutStrike, recipeWordsContain } from './plainWords'

type Ingredient = {
  name: string
  preparation: string | null
  /** An amount without a number, such as "a pinch". */
  wordsOnlyAmount: string
  optional: boolean
}

/** Collects the words to show after an ingredient's name, without repetitions. */
export function recipeIngredientExtraWords(ingredient: Ingredient): string[] {
  const { name, preparation, wordsOnlyAmount, optional } = ingredient
  const kept: string[] = []
  for (const words of [
    recipeWithoutStrike(preparation ?? ''),
    wordsOnlyAmount.trim(),
    optional ? 'optional' : '',
  ]) {
    const isRepeated = [name, ...kept].some((other) => recipeWordsContain(other, words))
    if (words !== '' && !isRepeated) kept.push(words)
  }
  return kept
}
