import { ReadingFade } from '@fendles/app/parts/recipes/ReadingFade'
import { isNamedOnCover, RecipePicture } from '@fendles/app/parts/recipes/RecipePicture'
import { useRecipeImage } from '@fendles/app/parts/recipes/useRecipeImage'
import { AppText } from '@fendles/design'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { PeekRow } from '../kit/PeekRow'
import { RecipeCardLine } from './RecipeCardLine'
import type { RecipeProps } from './RecipeInRow'
import { hasPills, RecipePills } from './RecipePills'
import { RecipePlaceholder } from './RecipePlaceholder'
import { isReading } from './recipeRow'

/**
 * The recipe's name comes first, as text or on the cover, because the lower part of the card may be off screen at
 * first.
 */
export function LargeRecipe({ row, menu, onOpen, ...on }: RecipeProps) {
  return (
    <PeekRow>
      <HoldMenu label={row.spokenLabel} actions={menu}>
        <Recipe row={row} onOpen={onOpen} />
        {hasPills(row) && (
          <View style={styles.pills}>
            <RecipePills row={row} {...on} />
          </View>
        )}
      </HoldMenu>
    </PeekRow>
  )
}

function Recipe({ row, onOpen }: Pick<RecipeProps, 'row' | 'onOpen'>) {
  const { name, spokenLabel, view } = row
  const image = useRecipeImage(row)
  const isOnCover = isNamedOnCover(image, name)
  const picture = (
    <ReadingFade isReading={isReading(row)}>
      <RecipePicture shape="wide" image={image} name={name} />
    </ReadingFade>
  )
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="row"
      onPress={onOpen}
      aria-label={spokenLabel}
      testID={`recipe-${view.thing.key}`}
      style={styles.recipe}
    >
      {isOnCover && picture}
      {name === null && isReading(row) && <RecipePlaceholder />}
      {name !== null && !isOnCover && (
        <AppText type="blockTitle" numberOfLines={2}>
          {name}
        </AppText>
      )}
      <RecipeCardLine row={row} />
      {!isOnCover && picture}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  recipe: { gap: space.s2, paddingHorizontal: layout.cardPadding, paddingVertical: space.s3 },
  pills: { paddingHorizontal: layout.cardPadding, paddingBottom: space.s3 },
})
