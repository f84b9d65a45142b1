import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { SHOPPING_WORDING } from '@fendles/app/parts/shopping/shoppingWording'
import { AppText } from '@fendles/design'
import { CartIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size, space } from '@fendles/design/tokens'
import type { ReactNode, RefObject } from 'react'
import { StyleSheet, View } from 'react-native'
import type Animated from 'react-native-reanimated'
import type { OpenedRecipe } from '../openedRecipe'
import { EquipmentPanel } from './EquipmentPanel'
import { IngredientsPanel } from './IngredientsPanel'
import { MissingPart } from './MissingPart'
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
  const missing = (part: 'ingredients' | 'steps', unread: string, none: string) => {
    const canReadAgain = isUnread(opened, part)
    return (
      <MissingPart
        text={canReadAgain ? unread : none}
        onTryAgain={canReadAgain ? onReadAgain : null}
        onTypeIn={onTypeIn}
      />
    )
  }
  const { couldntReadIngredients, noIngredients, couldntRead, noSteps } = RECIPE_WORDING
  return (
    <View onLayout={onLaidOut}>
      <Section
        title={RECIPE_WORDING.ingredients}
        control={ingredients.length > 0 && <CartButton onPress={onAddToList} />}
        testID="recipe-ingredients"
      >
        {ingredients.length > 0 ? (
          <IngredientsPanel entries={ingredients} />
        ) : (
          missing('ingredients', couldntReadIngredients, noIngredients)
        )}
      </Section>
      {tools.length > 0 && (
        <Section title={RECIPE_WORDING.equipment} testID="recipe-equipment">
          <EquipmentPanel tools={tools} />
        </Section>
      )}
      <Section title={RECIPE_WORDING.steps} testID="recipe-steps">
        {steps.length > 0 ? (
          <StepsPanel opened={opened} steps={steps} />
        ) : (
          missing('steps', couldntRead, noSteps)
        )}
      </Section>
      {notes.length > 0 && (
        <Section title={RECIPE_WORDING.notes} testID="recipe-notes">
          {notes.map((note) => (
            <AppText key={note} type={RECIPE_TYPE.stepText}>
              {note}
            </AppText>
          ))}
        </Section>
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

type SectionProps = { title: string; control?: ReactNode; children: ReactNode; testID: string }

function Section({ title, control, children, testID }: SectionProps) {
  return (
    <View testID={testID} style={[documentStyles.margins, styles.section]}>
      <View style={styles.head}>
        <AppText type={RECIPE_TYPE.sectionTitle} role="heading" aria-level={2} style={styles.title}>
          {title}
        </AppText>
        {control}
      </View>
      {children}
    </View>
  )
}

function CartButton({ onPress }: { onPress(): void }) {
  return (
    <PlainPressable
      target="glyph"
      aria-label={SHOPPING_WORDING.addToShoppingList}
      onPress={onPress}
      testID="recipe-add-to-list"
      style={styles.cart}
    >
      <CartIcon color={useTheme().color.accent} size={icon.tool} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  section: { marginTop: space.s8, gap: space.s3 },
  head: { flexDirection: 'row', alignItems: 'center' },
  title: { flex: 1 },
  cart: {
    width: size.search,
    height: size.search,
    marginVertical: (size.chip - size.search) / 2,
    // Aligns the icon, not its touch area, with the content below.
    marginRight: (icon.tool - size.search) / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
