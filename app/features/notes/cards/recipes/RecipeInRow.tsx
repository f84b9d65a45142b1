import { ReadingFade } from '@fendles/app/parts/recipes/ReadingFade'
import { RecipePicture } from '@fendles/app/parts/recipes/RecipePicture'
import { useRecipeImage } from '@fendles/app/parts/recipes/useRecipeImage'
import { AppText } from '@fendles/design'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { CardRow } from '../kit/CardRow'
import { RecipeCardLine } from './RecipeCardLine'
import { hasPills, RecipePills } from './RecipePills'
import { RecipePlaceholder } from './RecipePlaceholder'
import { isReading, type RecipeOnCard } from './recipeRow'

export type RecipeProps = {
  row: RecipeOnCard
  menu(): HoldMenuAction[][]
  onOpen: (() => void) | undefined
  onTryAgain(): void
  onTypeIn(): void
}

export function RecipeInRow({ row, menu, onOpen, ...props }: RecipeProps & { last: boolean }) {
  const { name, spokenLabel, view } = row
  const image = useRecipeImage(row)
  return (
    <CardRow
      label={spokenLabel}
      lead={
        <ReadingFade isReading={isReading(row)}>
          <RecipePicture shape="small" image={image} name={name} />
        </ReadingFade>
      }
      foot={
        hasPills(row) && (
          <View style={styles.pills}>
            <RecipePills row={row} onTryAgain={props.onTryAgain} onTypeIn={props.onTypeIn} />
          </View>
        )
      }
      menu={menu}
      onPress={onOpen}
      last={props.last}
      testID={`recipe-${view.thing.key}`}
    >
      {name !== null && (
        <AppText type="subhead" numberOfLines={2}>
          {name}
        </AppText>
      )}
      {name === null && isReading(row) && <RecipePlaceholder />}
      <RecipeCardLine row={row} />
    </CardRow>
  )
}

const PICTURE_WIDTH = 72

const styles = StyleSheet.create({
  pills: {
    marginLeft: layout.cardPadding + PICTURE_WIDTH + space.s3,
    marginTop: -space.s2,
    marginRight: layout.cardPadding,
    paddingBottom: space.s3,
  },
})
