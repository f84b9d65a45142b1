import { wordList } from '../../wording/wordList'
import type { NutritionBasis } from './recipeNutrition'

type Why = NutritionBasis['leftOut'][number]['why']

const LEFT_OUT: [why: Why, reason: (count: number) => string][] = [
  ['to_taste', () => 'the recipe leaves the amount to you'],
  ['no_food', (count) => `no food found for ${count === 1 ? 'it' : 'them'} yet`],
  ['marked_unknown', () => 'you marked it as unknown'],
  ['no_amount', () => 'the recipe gives no amount'],
  ['no_weight', () => 'no weight known yet'],
]

/** What an estimate leaves out or takes for granted, in sentences. */
export function nutritionBasisLines(
  { leftOut, typicalWeights, standIns }: NutritionBasis,
  /** False where the screen asks for those weights anyway. */
  { sayNoWeight = true } = {},
): string[] {
  const lines = LEFT_OUT.flatMap(([why, reason]) => {
    const names = leftOut.filter((ingredient) => ingredient.why === why).map(({ text }) => text)
    if (names.length === 0 || (why === 'no_weight' && !sayNoWeight)) return []
    return `Leaves out ${listedNames(names)}: ${reason(names.length)}.`
  })
  if (typicalWeights.length > 0) {
    lines.push(`Uses a typical weight for ${listedNames(typicalWeights)}.`)
  }
  for (const { text, food } of standIns) {
    lines.push(
      `Counts ${nameInSentence(text)} as ${nameInSentence(food)}, the nearest food listed.`,
    )
  }
  return lines
}

/** "onions, McIntosh apples and salt" */
export function listedNames(names: readonly string[]): string {
  return wordList(names.map(nameInSentence))
}

/** A name that begins with an ordinary word does so in lower case; "BBQ sauce" stays. */
function nameInSentence(name: string): string {
  return name.replace(/^\p{Lu}(?=\p{Ll}+(?:[\s,]|$))/u, (first) => first.toLocaleLowerCase())
}
