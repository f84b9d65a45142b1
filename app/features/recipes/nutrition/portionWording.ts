/*
 * Words a portion and its rough weight. The weight passed in is that of the whole batch, and the
 * portion's share is applied here.
 */
import { servingsWording } from '@fendles/app/parts/recipes/recipeFacts'
import { type PortionChoice, shareOf } from '@fendles/app/parts/recipes/shown/portions'
import type { DishNutrients } from '@fendles/app/parts/recipes/shown/servingEnergy'
import { localeNumber } from '@fendles/core/recipes/amounts/localeNumber'

type PortionOptions = {
  portion: PortionChoice
  servings: number | null
  isEstimated: boolean
  locale: string
}

/** "1 of about 4 servings, about 460 g before cooking" */
export function portionWording(
  { grams, isCooked }: Pick<DishNutrients, 'grams' | 'isCooked'>,
  { portion, servings, isEstimated, locale }: PortionOptions,
): string {
  const count = servingsWording(servings)
  const all = count && (isEstimated ? `about ${count}` : count)
  const some = portion === 'whole' ? 'The whole recipe' : `${COUNTS[portion]} of`
  // The whole recipe can be described without a serving count. The other portions name the count,
  // so they need known servings.
  const words = portion === 'whole' ? (all ? `${some}, ${all}` : some) : `${some} ${all}`
  const weight = roughWeight(grams * (shareOf(portion, servings) ?? 1), locale)
  return `${words}, about ${weight}${isCooked ? '' : ' before cooking'}`
}

/**
 * Has no entry for `whole`, which is handled before this is read.
 */
const COUNTS = { half: '½', one: '1', two: '2' }

/** Rounds a weight, because nobody weighs a plate to the gram. */
export function roughWeight(grams: number, locale: string): string {
  // Starts at 99.5 because that already rounds to 100. So 99.4 gives 99, and 1234 gives 1230.
  const rounded = grams >= 99.5 ? Math.round(grams / 10) * 10 : Math.round(grams)
  return `${localeNumber(rounded, locale)} g`
}
