/*
 * Builds the nutrition page of an opened recipe version. On every render the recipe gives an
 * estimate, and the estimate gives both the totals of the batch and the ingredient rows. With
 * totals, the page shows portions; without them, it shows the reason once the food lookup has
 * ended. The state holds just which ingredient is open and whether the dish is being weighed, and
 * both sheets are driven by it.
 */
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { batchNutrition } from '@fendles/app/parts/recipes/shown/servingEnergy'
import { useRecipeUnits } from '@fendles/app/parts/recipes/shown/useRecipeUnits'
import { nutritionOf } from '@fendles/core/recipes/reader/nutritionOf'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { factLine } from '@fendles/core/wording/factLine'
import { AppText, Row, SheetShell } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import type { OpenedVersion } from '../openedRecipe'
import { DishWeightSheet } from './DishWeightSheet'
import { FoodsSearched } from './FoodsSearched'
import { type FoodRow, foodLabel, foodRows } from './foodRows'
import { IngredientFoodSheet } from './IngredientFoodSheet'
import { PortionView } from './PortionView'
import { roughWeight } from './portionWording'
import { useFoundFoods } from './useFoundFoods'

type Props = { opened: OpenedVersion; onClose(): void }

export function NutritionPage({ opened, onClose }: Props) {
  const { secondary } = useTheme().color
  const { units } = useRecipeUnits()
  // The id is stored rather than the row, because rows are rebuilt on every render. Looking the
  // row up again gives the ingredient sheet its current data, and null if the ingredient is no
  // longer listed.
  const [chosenId, setChosenId] = useState<string | null>(null)
  const [isWeighing, setIsWeighing] = useState(false)
  const { recipe } = opened
  const locale = phoneLocale()
  const { scale } = pageServings(recipe)
  const estimate = nutritionOf(recipe)
  const batch = batchNutrition(recipe, estimate)
  // Uses metric units for as long as `useRecipeUnits` gives none. The scale comes from the
  // servings being shown, so the amounts in the row texts match them.
  const rows = foodRows(recipe, estimate, { scale, units: units ?? 'metric', locale })
  const lookup = useFoundFoods(opened)
  // Don't ask for foods that may still be found automatically.
  const isLookedUp = lookup.status === 'done' || lookup.status === 'failed'
  // `foodRows` puts the rows that ask for something first, so this is the top row if any answer is
  // needed. While it is undefined, the sheet gets no button.
  const incompleteRow = isLookedUp ? rows.find(({ asks }) => asks !== null) : undefined

  return (
    <SheetShell
      title="Nutrition"
      onClose={onClose}
      buttons={
        incompleteRow && [
          {
            label: incompleteRow.asks === 'food' ? 'Choose a missing food' : 'Add a missing weight',
            // Opens the same sheet as a tap on the row. Once that ingredient no longer asks for
            // anything, the button moves on to the next one that does.
            onPress: () => setChosenId(incompleteRow.ingredient.id),
            testID: 'nutrition-next',
          },
        ]
      }
      testID="nutrition-sheet"
    >
      {batch ? (
        <PortionView recipe={recipe} estimate={estimate} batch={batch} />
      ) : (
        isLookedUp && (
          <AppText type="callout" color={secondary} style={styles.text}>
            {estimate.status === 'incomplete' ? estimate.reason : ''}
          </AppText>
        )
      )}
      <FoodsSearched lookup={lookup} />
      <SectionLabel label="Ingredients" />
      {rows.map((row) => (
        <IngredientFood
          key={row.ingredient.id}
          row={row}
          locale={locale}
          onPress={() => setChosenId(row.ingredient.id)}
        />
      ))}
      <Row
        title="The finished dish"
        trailing={batch?.isCooked ? roughWeight(batch.grams, locale) : 'Not weighed'}
        chevron
        last
        onPress={() => setIsWeighing(true)}
        testID="nutrition-dish"
      />
      <IngredientFoodSheet
        opened={opened}
        row={rows.find(({ ingredient }) => ingredient.id === chosenId) ?? null}
        onClose={() => setChosenId(null)}
      />
      <DishWeightSheet opened={opened} visible={isWeighing} onClose={() => setIsWeighing(false)} />
    </SheetShell>
  )
}

type RowProps = { row: FoodRow; locale: string; onPress(): void }

/**
 * Shows a reason in one of two places. If the person has to act, it is the warning and the fact
 * holds just the food's name. Otherwise the reason joins the name in the fact. Honey without a
 * food thus has no fact and the warning “No food found for it yet”. A weight of 0 g is still
 * shown, because just null hides it.
 */
function IngredientFood({ row, locale, onPress }: RowProps) {
  const { ingredientText, food, reasonText, asks, grams } = row
  const label = food && foodLabel(food)
  return (
    <Row
      title={ingredientText}
      fact={(asks ? label : factLine([label, reasonText])) ?? undefined}
      warning={(asks && reasonText) ?? undefined}
      trailing={grams === null ? undefined : roughWeight(grams, locale)}
      chevron
      onPress={onPress}
      testID="nutrition-ingredient"
    />
  )
}

const styles = StyleSheet.create({
  text: { marginHorizontal: layout.gutter, marginVertical: space.s3 },
})
