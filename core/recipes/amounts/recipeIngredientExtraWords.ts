import { plainWords, recipeWithoutStrike, recipeWordsContain } from './plainWords'

/** What a line says of an ingredient after its name, each thing once. */
export function recipeIngredientExtraWords(ingredient: {
  name: string
  preparation: string | null
  note: string | null
  /** Of an amount without a number: "a pinch". */
  wordsOnlyAmount: string
  optional: boolean
  /** What the page calls an ingredient that may be left out. */
  optionalWord: string
}): string[] {
  const { name, preparation, note, wordsOnlyAmount, optional, optionalWord } = ingredient
  const kept: string[] = []
  for (const words of [
    recipeWithoutStrike(preparation ?? ''),
    recipeWithoutStrike(note ?? ''),
    wordsOnlyAmount.trim(),
    optional ? optionalWord : '',
  ]) {
    const isSaid =
      recipeWordsContain(name, words) ||
      kept.some(
        (other) => recipeWordsContain(other, words) || plainWords(other) === plainWords(words),
      )
    if (words !== '' && !isSaid) kept.push(words)
  }
  return kept
}
