import { AppText, Row, SheetShell } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import {
  DeleteIcon,
  EditIcon,
  type Glyph,
  ListViewIcon,
  RecipesKindIcon,
  ScalesIcon,
} from '@fendles/design/glyphs/icons'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { openRecipe } from '../../parts/recipes/openRecipe'
import { RECIPE_TYPE } from '../../parts/recipes/recipeType'
import { SHOPPING_WORDING } from '../../parts/shopping/shoppingWording'
import type { LineSource, LineToBuy } from './shoppingView'

type Props = {
  line: LineToBuy
  onOpenPage(page: 'amount' | 'name' | 'aisle'): void
  onSplit(sourceId: string): Promise<unknown>
  onRemove(): Promise<void>
  onClose(): void
}

export function LineDetails({ line, onOpenPage, onSplit, onRemove, onClose }: Props) {
  const { ink, danger, secondary } = useTheme().color
  const { name, amount, isEstimate, sources } = line
  const recipe = onlyRecipeOf(sources)
  const lead = (Drawing: Glyph, color = ink) => <Drawing color={color} size={icon.row} />
  return (
    <SheetShell title={name} onClose={onClose} testID="shopping-details">
      {amount !== null && (
        <View style={styles.amount}>
          <AppText type={RECIPE_TYPE.amount}>
            {line.isAbout ? `${SHOPPING_WORDING.about} ${amount}` : amount}
          </AppText>
          {isEstimate && (
            <AppText type="footnote" color={secondary}>
              {SHOPPING_WORDING.anEstimate}
            </AppText>
          )}
        </View>
      )}
      {sources.map((source) => (
        <View key={source.id}>
          <Row title={source.title} trailing={source.amount} last />
          {sources.length > 1 && (
            <View style={styles.split}>
              <TextButton
                label={SHOPPING_WORDING.notTheSameThing}
                accessibilityLabel={`${SHOPPING_WORDING.notTheSameThing}: ${source.title}`}
                onPress={() => onSplit(source.id)}
                inset={false}
              />
            </View>
          )}
        </View>
      ))}
      <View style={styles.actions}>
        <Row
          title={SHOPPING_WORDING.changeTheAmount}
          lead={lead(ScalesIcon)}
          onPress={() => onOpenPage('amount')}
        />
        <Row
          title={SHOPPING_WORDING.rename}
          lead={lead(EditIcon)}
          onPress={() => onOpenPage('name')}
        />
        <Row
          title={SHOPPING_WORDING.moveToAnotherAisle}
          lead={lead(ListViewIcon)}
          onPress={() => onOpenPage('aisle')}
        />
        {recipe && (
          <Row
            title={SHOPPING_WORDING.openTheRecipe}
            lead={lead(RecipesKindIcon)}
            onPress={() => {
              onClose()
              afterSheetDismissed(() => openRecipe(recipe.recipeId))
            }}
          />
        )}
        <Row
          title={SHOPPING_WORDING.remove}
          titleColor={danger}
          lead={lead(DeleteIcon, danger)}
          onPress={onRemove}
          last
        />
      </View>
    </SheetShell>
  )
}

/** Undefined if the line is for no recipe or for several. */
function onlyRecipeOf(sources: readonly LineSource[]) {
  const [first, ...others] = new Set(sources.flatMap(({ recipe }) => recipe ?? []))
  return others.length === 0 ? first : undefined
}

const styles = StyleSheet.create({
  amount: { paddingHorizontal: layout.gutter, paddingBottom: space.s2 },
  split: { marginTop: -space.s2, paddingHorizontal: layout.gutter, paddingBottom: space.s2 },
  actions: { marginTop: space.s2 },
})
