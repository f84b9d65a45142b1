import { wordList } from '../../wording/wordList'
import { NOT_SCALED } from '../amounts/scaleAmountsInText'
import type { LeftOut, NutritionBasis } from './recipeNutrition'

/** Why an ingredient is left out. `nutritionBasisLines` lists the reasons in this order. */
const REASONS: Record<LeftOut['why'], string> = {
  to_taste: 'the recipe leaves the amount to you',
  no_food: 'no food found for it yet',
  marked_unknown: 'you marked it as unknown',
  no_amount: 'the recipe gives no amount',
  no_weight: 'no weight known yet',
}

export function leftOutReason(why: LeftOut['why'], count = 1): string {
  return count > 1 ? REASONS[why].replace(/\bit\b/, 'them') : REASONS[why]
}

export function nutritionBasisLines({
  leftOut,
  typicalWeights,
  standIns,
  notScaled,
}: NutritionBasis): string[] {
  const lines = (Object.keys(REASONS) as LeftOut['why'][]).flatMap((why) => {
    const names = leftOut.filter((ingredient) => ingredient.why === why).map(({ text }) => text)
    if (names.length === 0) return []
    return `Leaves out ${listedNames(names)}: ${leftOutReason(why, names.length)}.`
  })
  if (typicalWeights.length > 0) {
    lines.push(`Uses a typical weight for ${listedNames(typicalWeights)}.`)
  }
  if (notScaled.length > 0) {
    lines.push(`Counts ${listedNames(notScaled)} as written: ${NOT_SCALED}.`)
  }
  for (const { text, food } of standIns) {
    lines.push(
      `Counts ${nameInSentence(text)} as ${nameInSentence(food)}, the nearest food listed.`,
    )
  }
  return lines
}

function listedNames(names: readonly string[]): string {
  return wordList(names.map(nameInSentence))
}

/** Changes "Olive oil" to "olive oil", but leaves "BBQ sauce" as it is. */
function nameInSentence(name: string): string {
  return name.replace(/^\p{Lu}(?=\p{Ll}+(?:[\s,]|$))/u, (first) => first.toLocaleLowerCase())
}
