import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { ThingInList, ThingRowContext } from '@fendles/app/parts/things/list/thingInList'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import { durationWording } from '@fendles/core/wording/durationWording'
import { factLine } from '@fendles/core/wording/factLine'
import { minutesOf, timesMade } from './recipeFields'

/** For example "✓ Made · 45 min", or "✓ Made 3 times · 45 min" in a list sorted by how often recipes were made. */
export function recipeLine(
  recipe: ThingInList,
  { sortedBy, moment }: ThingRowContext,
): string | null {
  const times = timesMade(recipe)
  const since = sortedBy === 'since_made' && dayToken(recipe.stateAt, moment)
  const often = sortedBy === 'times_made' && times > 1 && `${times} times`
  const made = times > 0 && [RECIPE_WORDING.made, since || often].filter(Boolean).join(' ')
  return factLine([made, durationWording(minutesOf(recipe))])
}
