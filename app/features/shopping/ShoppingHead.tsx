import type { ListedRecipe } from '@fendles/core/shopping/shoppingList'
import { Chip } from '@fendles/design/chips/Chip'
import { ChipLane } from '@fendles/design/chips/ChipLane'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { AddLineField } from './AddLineField'
import { listedRecipeLabel } from './shoppingView'

type Props = {
  recipes: readonly ListedRecipe[]
  onOpenRecipe(listedId: string): void
  onAdd(lines: string[]): Promise<boolean>
}

export function ShoppingHead({ recipes, onOpenRecipe, onAdd }: Props) {
  return (
    <View style={styles.head}>
      <AddLineField onAdd={onAdd} />
      {recipes.length > 0 && (
        <ChipLane testID="shopping-recipes">
          {recipes.map((recipe) => (
            <Chip
              key={recipe.id}
              label={listedRecipeLabel(recipe)}
              onPress={() => onOpenRecipe(recipe.id)}
              testID={`shopping-recipe-${recipe.id}`}
            />
          ))}
        </ChipLane>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ head: { gap: space.s3 } })
