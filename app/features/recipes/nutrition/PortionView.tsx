/*
 * Shows the nutrition of the portion that the person picks. The choice becomes a share of the
 * batch, and the scaled values feed the chart of macronutrients and the label below it. The
 * wording in between gets the unscaled batch. If there is just one portion to offer, the control
 * is left out.
 */
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import {
  type PortionChoice,
  portionsOf,
  shareOf,
  shownPortion,
} from '@fendles/app/parts/recipes/shown/portions'
import {
  type DishNutrients,
  energyWording,
  scaleNutrition,
} from '@fendles/app/parts/recipes/shown/servingEnergy'
import { nutritionBasisLines } from '@fendles/core/recipes/nutrition/nutritionBasisLines'
import type { RecipeNutrition } from '@fendles/core/recipes/nutrition/recipeNutrition'
import type { ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { AppText } from '@fendles/design'
import { Segmented } from '@fendles/design/controls/Segmented'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { labelLines } from './labelLines'
import { MacroChart } from './MacroChart'
import { macroShares } from './macroShares'
import { NutritionLabel } from './NutritionLabel'
import { portionWording } from './portionWording'

type Props = {
  recipe: ReadyRecipe
  estimate: RecipeNutrition
  batch: DishNutrients
}

export function PortionView({ recipe, estimate, batch }: Props) {
  const { secondary } = useTheme().color
  // Null until the person picks something. `shownPortion` then decides from the servings which
  // portion to show, so the raw choice shouldn't be used for display.
  const [wanted, setWanted] = useState<PortionChoice | null>(null)
  const locale = phoneLocale()
  const { servings } = pageServings(recipe)
  const { yield: originalServings, yieldEstimated } = recipe.recipe
  const offered = portionsOf(servings)
  const portion = shownPortion(wanted, servings)
  // Without a share, the whole batch is used. For 3040 kcal and one of 8 servings this gives 380
  // kcal. Don't pass `eaten` to `portionWording`, because that applies the share itself and the
  // weight would be reduced twice.
  const eaten = scaleNutrition(batch, shareOf(portion, servings) ?? 1)
  // An estimated yield says something about the recipe's own number of servings. If another number
  // is shown, the wording drops the “about”.
  const isEstimated = !!yieldEstimated && servings === originalServings
  return (
    <>
      {offered.length > 1 && (
        <View style={styles.portions}>
          <Segmented
            label="Portion"
            items={offered.map((one) => ({ label: PORTIONS[one] }))}
            active={offered.indexOf(portion)}
            onChange={(index) => setWanted(offered[index] ?? null)}
            testID="nutrition-portions"
          />
        </View>
      )}
      <MacroChart
        energy={energyWording(eaten, estimate)}
        shares={macroShares(eaten.nutrients)}
        locale={locale}
      />
      <View style={styles.text}>
        <AppText type="callout">
          {portionWording(batch, { portion, servings, isEstimated, locale })}
        </AppText>
        {nutritionBasisLines(estimate).map((line) => (
          <AppText key={line} type="footnote" color={secondary}>
            {line}
          </AppText>
        ))}
      </View>
      <NutritionLabel lines={labelLines(eaten, locale)} />
    </>
  )
}

/**
 * The `Record` type makes the compiler ask for a label whenever `PortionChoice` gains a value.
 */
const PORTIONS: Record<PortionChoice, string> = {
  half: 'Half',
  one: 'One',
  two: 'Two',
  whole: 'All',
}

const styles = StyleSheet.create({
  portions: { marginHorizontal: layout.gutter, marginTop: space.s2 },
  text: { gap: space.s1, marginHorizontal: layout.gutter, marginVertical: space.s3 },
})
