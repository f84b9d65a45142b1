import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import {
  DocumentEyebrow,
  DocumentMetaLine,
  DocumentTitle,
} from '@fendles/app/parts/documents/DocumentHead'
import { PagePicture } from '@fendles/app/parts/files/PagePicture'
import { RecipePicture } from '@fendles/app/parts/recipes/RecipePicture'
import { recipePaint } from '@fendles/app/parts/recipes/recipePaint'
import { recipePaintings } from '@fendles/app/parts/recipes/shown/recipePaintings'
import { type RecipeImage, useRecipeImage } from '@fendles/app/parts/recipes/useRecipeImage'
import type { SavedThing } from '@fendles/client/reads/things/savedThings'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import { withAlpha } from '@fendles/design/colour/colourText'
import { RecipesKindIcon } from '@fendles/design/glyphs/icons'
import { kindMark, kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

type Props = {
  thing: SavedThing
  /** Null until it has loaded. */
  recipe: LoadedRecipe | null
  /** "Italian · Dinner" */
  kinds: string | null
}

export function RecipeHead({ thing, recipe, kinds }: Props) {
  const theme = useTheme()
  const image = useRecipeImage({
    picture: thingPictureUrl(thing.attributes),
    paintings: recipe && recipePaintings(recipe),
  })
  return (
    <>
      <Hero image={image} />
      <DocumentEyebrow label="Recipe" color={recipePaint(theme).amount} />
      <DocumentTitle title={thing.name} />
      {kinds && <DocumentMetaLine text={kinds} lines={2} />}
    </>
  )
}

/** The picture extends behind the navigation bar. */
function Hero({ image }: { image: RecipeImage }) {
  const theme = useTheme()
  const { pinnedTop } = useFrameInsets()
  if (image.kind === 'picture') return <Photo url={image.url} onMissing={image.onMissing} />
  return (
    <View
      aria-hidden
      testID="recipe-hero"
      style={[styles.hero, { paddingTop: pinnedTop, backgroundColor: kindTint(theme, 'recipe') }]}
    >
      {image.kind === 'stillLife' ? (
        <RecipePicture shape="wide" image={image} name={null} />
      ) : (
        <View style={styles.glyph}>
          <RecipesKindIcon color={kindMark(theme, 'recipe')} size={56} />
        </View>
      )}
    </View>
  )
}

function Photo({ url, onMissing }: { url: string; onMissing(): void }) {
  const { ground, well } = useTheme().color
  const { top } = useSafeAreaInsets()
  // Keeps the phone's status bar readable over the photo.
  const veil = `linear-gradient(${withAlpha(ground, 0.7)}, ${withAlpha(ground, 0)})`
  return (
    <View
      aria-hidden
      testID="recipe-hero"
      style={[styles.hero, styles.photo, { backgroundColor: well }]}
    >
      <PagePicture url={url} onMissing={onMissing} />
      <View style={[styles.veil, { height: 2 * top, backgroundImage: veil }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  hero: {
    marginBottom: space.s5,
    overflow: 'hidden',
    borderBottomLeftRadius: radius.xl,
    borderBottomRightRadius: radius.xl,
  },
  photo: { aspectRatio: 1, maxHeight: 420 },
  glyph: { height: 140, alignItems: 'center', justifyContent: 'center', opacity: 0.7 },
  veil: { position: 'absolute', top: 0, left: 0, right: 0, pointerEvents: 'none' },
})
