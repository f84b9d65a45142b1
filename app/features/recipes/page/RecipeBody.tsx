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

export function RecipeBody({ opened, recipe, scroll, onReadAgain, onTypeIn, onAddToList }: Props) {
  const onLaidOut = useReadingPosition(opened, scroll)
  const { ingredients, tools, steps, notes } = recipe
  /**
   * Offers to read the source again only if nothing was read for this part. Reading again wouldn't help if the person
   * wrote the recipe themselves or deleted all lines.
   */
  const missingPartProps = (part: 'ingredients' | 'steps', unread: string, none: string) =>
    isUnread(opened, part)
      ? { text: unread, onTryAgain: onReadAgain, onTypeIn }
      : { text: none, onTryAgain: null, onTypeIn }
  return (
    <View onLayout={onLaidOut}>
      <RecipeSection
        title={RECIPE_WORDING.ingredients}
        control={ingredients.length > 0 && <CartButton onPress={onAddToList} />}
        testID="recipe-ingredients"
      >
        {ingredients.length > 0 ? (
          <IngredientsPanel entries={ingredients} />
        ) : (
          <MissingPart
            {...missingPartProps(
              'ingredients',
              RECIPE_WORDING.couldntReadIngredients,
              RECIPE_WORDING.noIngredients,
            )}
          />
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
          <MissingPart
            {...missingPartProps('steps', RECIPE_WORDING.couldntRead, RECIPE_WORDING.noSteps)}
          />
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

function isUnread({ recipe, thing }: OpenedRecipe, part: 'ingredients' | 'steps'): boolean {
  // Recipes without versions were usually typed in, so there's nothing to read again.
  if (recipe.status !== 'ready') return false
  const { sourceId, [part]: lines } = recipe.original
  // Recipes that were typed in have their own id as the source.
  return sourceId !== thing.thingId && lines.length === 0
}
