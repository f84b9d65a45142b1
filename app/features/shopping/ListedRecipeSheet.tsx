import { planRecipeServings, planRemoveRecipe } from '@fendles/core/shopping/recipesOnList'
import type { ListedRecipe, ShoppingList } from '@fendles/core/shopping/shoppingList'
import { Row, SheetShell } from '@fendles/design'
import { CartIcon, DeleteIcon, RecipesKindIcon } from '@fendles/design/glyphs/icons'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useClient } from '../../base/library/useClient'
import { useOptimisticValue } from '../../base/library/useOptimisticValue'
import { openRecipe } from '../../parts/recipes/openRecipe'
import { ServingsStepper } from '../../parts/recipes/ServingsStepper'
import { changeList, removeFromListWithUndo } from '../../parts/shopping/shoppingActions'
import { SHOPPING_WORDING } from '../../parts/shopping/shoppingWording'
import { useMatchRecipe } from '../../parts/shopping/useMatchRecipe'

type Props = { recipe: ListedRecipe | null; list: ShoppingList; onClose(): void }

export function ListedRecipeSheet({ recipe, list, onClose }: Props) {
  return (
    <AppSheet visible={recipe !== null} onClose={onClose} hideHandle>
      {recipe && <ListedRecipeBody recipe={recipe} list={list} onClose={onClose} />}
    </AppSheet>
  )
}

function ListedRecipeBody({ recipe, list, onClose }: Props & { recipe: ListedRecipe }) {
  const client = useClient()
  // The list when the sheet opened. Raising the servings unticks lines, and lowering them again
  // restores the ticks from this list.
  const [before] = useState(list)
  const { ink, danger } = useTheme().color
  const { id, title, recipeId, servings, scale, baseServings } = recipe
  const shownServings = servings ?? (baseServings === null ? null : baseServings * scale)
  const matchRecipe = useMatchRecipe()
  const { value, setValue } = useOptimisticValue(shownServings, async (next) => {
    const isSaved = await changeList(client, (context) =>
      planRecipeServings({ listedId: id, servings: next, before }, context),
    )
    if (isSaved) matchRecipe(recipeId, next)
    return isSaved
  })

  async function remove(): Promise<void> {
    const did = SHOPPING_WORDING.removed
    if (
      await removeFromListWithUndo(client, {
        plan: (context) => planRemoveRecipe(id, context),
        did,
      })
    )
      onClose()
  }

  return (
    <SheetShell title={title} onClose={onClose} testID="listed-recipe">
      {value !== null && (
        <View style={styles.servings}>
          <ServingsStepper servings={value} onChange={(next) => void setValue(next)} />
        </View>
      )}
      <Row
        title={SHOPPING_WORDING.chooseIngredients}
        lead={<CartIcon color={ink} size={icon.row} />}
        onPress={() => {
          onClose()
          afterSheetDismissed(() => openRecipe(recipeId, 'shopping'))
        }}
      />
      <Row
        title={SHOPPING_WORDING.openTheRecipe}
        lead={<RecipesKindIcon color={ink} size={icon.row} />}
        onPress={() => {
          onClose()
          afterSheetDismissed(() => openRecipe(recipeId))
        }}
      />
      <Row
        title={SHOPPING_WORDING.removeFromList}
        titleColor={danger}
        lead={<DeleteIcon color={danger} size={icon.row} />}
        onPress={remove}
        last
      />
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  servings: { alignItems: 'center', paddingVertical: space.s3 },
})
