import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { RefObject } from 'react'
import { View } from 'react-native'
import type Animated from 'react-native-reanimated'
import type { OpenedRecipe } from '../openedRecipe'
import { CartButton } from '../shopping/CartButton'
import { EquipmentPanel } from './EquipmentPanel'
import { IngredientsPanel } from './IngredientsPanel'
import { MissingPart } from './MissingPart'
import { RecipeNotes } from './RecipeNotes'
import { RecipeSection } from './RecipeSection'
import type { RecipeOnPage } from './recipePageModel'
import { StepsPanel } from './StepsPanel'
import { useReadingPosition } from './useReadingPosition'

type Props = {
  opened: OpenedRecipe
  recipe: RecipeOnPage
  scroll: RefObject<Animated.ScrollView | null>
  onReadAgain(): void
  onTypeIn(): void
  onAddToList(): void
}

/** What one cooks by: ingredients, tools, steps and notes. */
export function RecipeBody({ opened, recipe, scroll, onReadAgain, onTypeIn, onAddToList }: Props) {
  const onLaidOut = useReadingPosition(opened, scroll)
  const { ingredients, tools, steps, notes } = recipe
  const ways = { onTryAgain: onReadAgain, onTypeIn }
  return (
    <View onLayout={onLaidOut}>
      <RecipeSection
        title={RECIPE_WORDING.ingredients}
        control={ingredients.length > 0 && <CartButton onPress={onAddToList} />}
        testID="recipe-ingredients"
      >
        {ingredients.length > 0 ? (
          <IngredientsPanel sections={ingredients} />
        ) : (
          <MissingPart text={RECIPE_WORDING.couldntReadIngredients} {...ways} />
        )}
      </RecipeSection>
      {tools.length > 0 && (
        <RecipeSection title={RECIPE_WORDING.equipment} testID="recipe-equipment">
          <EquipmentPanel tools={tools} />
        </RecipeSection>
      )}
      <RecipeSection title={RECIPE_WORDING.steps} testID="recipe-steps">
        {steps.length > 0 ? (
          <StepsPanel opened={opened} steps={steps} />
        ) : (
          <MissingPart text={RECIPE_WORDING.couldntRead} {...ways} />
        )}
      </RecipeSection>
      {notes.length > 0 && (
        <RecipeSection title={RECIPE_WORDING.notes} testID="recipe-notes">
          <RecipeNotes notes={notes} />
        </RecipeSection>
      )}
    </View>
  )
}
