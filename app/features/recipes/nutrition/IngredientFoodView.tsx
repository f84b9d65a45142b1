import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { recipeAmountUsesHousehold } from '@fendles/core/recipes/amounts/amountUnits'
import type { VolumeConvention } from '@fendles/core/recipes/records/recordContents'
import { factLine } from '@fendles/core/wording/factLine'
import { Row, SheetShell } from '@fendles/design'
import { Segmented } from '@fendles/design/controls/Segmented'
import { CheckIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import { energyIn100g } from './foodEnergy'
import { type FoodRow, foodLabel } from './foodRows'
import { roughWeight } from './portionWording'

export type FoodPage = 'search' | 'package' | 'weight'

type Props = {
  row: FoodRow
  onOpen(page: FoodPage): void
  onUnknown(): Promise<void>
  onCups(convention: VolumeConvention): Promise<unknown>
  onClose(): void
}

export function IngredientFoodView({ row, onOpen, onUnknown, onCups, onClose }: Props) {
  const { ingredientText, food, grams, reasonText, why, ingredient } = row
  const { accent } = useTheme().color
  const locale = phoneLocale()
  const isUnknown = why === 'marked_unknown'
  return (
    <SheetShell title={ingredientText} onClose={onClose} testID="ingredient-food">
      <Row
        title={food ? foodLabel(food) : 'Choose a food'}
        fact={food ? (sourceLine(food, locale) ?? undefined) : undefined}
        warning={why === 'no_food' ? (reasonText ?? undefined) : undefined}
        trailing={food ? 'Change' : undefined}
        chevron
        onPress={() => onOpen('search')}
        testID="food-change"
      />
      <Row
        title="Enter the values from its package"
        chevron
        onPress={() => onOpen('package')}
        testID="food-package"
      />
      <Row
        title={isUnknown ? 'You marked it as unknown' : 'Mark it as unknown'}
        fact="Not included in the estimate"
        trailingSlot={isUnknown ? <CheckIcon color={accent} size={icon.row} /> : undefined}
        onPress={onUnknown}
        testID="food-unknown"
      />
      <Row
        title="Weight"
        trailing={grams === null ? 'Not known yet' : roughWeight(grams, locale)}
        chevron
        last
        onPress={() => onOpen('weight')}
        testID="food-weight"
      />
      {recipeAmountUsesHousehold(ingredient.amount) && (
        <>
          <SectionLabel label="Cups and spoons" />
          <View style={styles.cups}>
            <Segmented
              label="Cups and spoons"
              items={CUPS.map(({ label }) => ({ label }))}
              active={CUPS.findIndex(({ size }) => size === ingredient.amount.volumeConvention)}
              onChange={(index) => void onCups(CUPS[index]?.size ?? 'metric')}
              testID="food-cups"
            />
          </View>
        </>
      )}
    </SheetShell>
  )
}

const CUPS: { size: VolumeConvention; label: string }[] = [
  { size: 'us', label: 'US, 237 ml' },
  { size: 'metric', label: 'Metric, 250 ml' },
]

function sourceLine(food: NonNullable<FoodRow['food']>, locale: string): string | null {
  if (food.type === 'package') return 'From its package'
  const { record } = food
  return record ? factLine([energyIn100g(record, locale), record.source.dataset]) : null
}

const styles = StyleSheet.create({ cups: { marginHorizontal: layout.gutter } })
