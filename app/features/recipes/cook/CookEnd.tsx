import { RecipePicture } from '@fendles/app/parts/recipes/RecipePicture'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { recipePaintings } from '@fendles/app/parts/recipes/shown/recipePaintings'
import { useRecipeImage } from '@fendles/app/parts/recipes/useRecipeImage'
import type { CookedRecipe } from '@fendles/core/recipes/reader/cookedRecipe'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import { AppText } from '@fendles/design'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { TextButton } from '@fendles/design/controls/TextButton'
import { space } from '@fendles/design/tokens'
import { ScrollView, StyleSheet, View } from 'react-native'

type Props = { cook: CookedRecipe; onMade(): void; onEnd(): void }

export function CookEnd({ cook, onMade, onEnd }: Props) {
  const attributes = parseThingAttributes('recipe', JSON.stringify(cook.context.attributes))
  const image = useRecipeImage({
    picture: thingPictureUrl(attributes),
    paintings: recipePaintings(cook),
  })
  return (
    <ScrollView contentContainerStyle={styles.page} testID="cook-end">
      <View style={styles.picture}>
        <RecipePicture shape="wide" image={image} name={null} />
      </View>
      <AppText type="largeTitle" role="heading" style={styles.title}>
        {cook.recipe.title}
      </AppText>
      <View style={styles.buttons}>
        <PrimaryButton label={RECIPE_WORDING.madeIt} onPress={onMade} testID="cook-made-it" />
        <View style={styles.other}>
          <TextButton label="End without counting it" onPress={onEnd} testID="cook-end-only" />
        </View>
      </View>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    justifyContent: 'center',
    gap: space.s6,
    width: '100%',
    maxWidth: 480,
    alignSelf: 'center',
    paddingHorizontal: space.s4,
    paddingVertical: space.s5,
  },
  picture: { width: '100%' },
  title: { textAlign: 'center' },
  buttons: { gap: space.s5 },
  other: { flexDirection: 'row', justifyContent: 'center' },
})
