import type { IngredientArtId } from '@fendles/core/recipes/artwork/paintings'
import { AppText } from '@fendles/design'
import { stationPaint } from '@fendles/design/colour/stationPaint'
import { RecipesKindIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { PagePicture } from '../files/PagePicture'
import { RecipeArt } from './artwork/RecipeArt'
import type { RecipeImage } from './useRecipeImage'

/** `wide` is for pages and cards, `tall` for grids, and `small` for the start of a row. */
type Shape = 'wide' | 'tall' | 'small'

type Props = {
  shape: Shape
  image: RecipeImage
  /** Shown on the cover if there is space. */
  name: string | null
}

/** Hidden from screen readers, because they get the recipe's name from elsewhere. */
export function RecipePicture({ shape, image, name }: Props) {
  const theme = useTheme()
  const { tintSurface } = stationPaint(theme, 'vermillion')
  const ground = image.kind === 'stillLife' ? tintSurface : theme.color.well
  return (
    <View aria-hidden style={[styles.frame, styles[shape], { backgroundColor: ground }]}>
      {image.kind === 'picture' && <PagePicture url={image.url} onMissing={image.onMissing} />}
      {image.kind === 'stillLife' && <StillLife shape={shape} {...image} />}
      {image.kind === 'cover' && <Cover shape={shape} name={name} />}
    </View>
  )
}

export function isNamedOnCover(image: RecipeImage, name: string | null): boolean {
  return image.kind === 'cover' && name !== null
}

function Cover({ shape, name }: Pick<Props, 'shape' | 'name'>) {
  const theme = useTheme()
  const { fill, fillInk, mark, tintSurface, gradientTop } = stationPaint(theme, 'vermillion')
  const color = theme.mode === 'dark' ? mark : fillInk
  const ground = gradientTop
    ? { backgroundImage: `linear-gradient(150deg, ${gradientTop}, ${fill})` }
    : { backgroundColor: tintSurface }
  return (
    <View
      style={[
        styles.cover,
        shape === 'small' && styles.centred,
        shape === 'wide' && styles.fromTop,
        ground,
      ]}
    >
      <View style={styles.mark}>
        <RecipesKindIcon color={color} size={icon.tool} />
      </View>
      {shape !== 'small' && name !== null && (
        <AppText
          numberOfLines={4}
          adjustsFontSizeToFit
          minimumFontScale={0.5}
          maxFontSizeMultiplier={1.3}
          color={color}
          style={[
            styles.name,
            shape === 'wide' && styles.largeName,
            isLatin(name) ? styles.latin : styles.other,
          ]}
        >
          {name}
        </AppText>
      )}
    </View>
  )
}

/**
 * Whether the name can use the title font with its tight letter spacing. The font lacks many letters of other scripts,
 * and the spacing doesn't suit them.
 */
function isLatin(name: string): boolean {
  return /^[\p{Script=Latin}\p{Script=Common}\p{Script=Inherited}]*$/u.test(name)
}

type StillLifeProps = { shape: Shape; paintings: readonly IngredientArtId[]; onMissing(): void }

function StillLife({ shape, paintings, onMissing }: StillLifeProps) {
  const places = (shape === 'wide' ? WIDE_PLACES : PLACES)[paintings.length]
  return paintings.map((painting, index) => (
    <View key={painting} style={[styles.painting, places?.[index]]}>
      <RecipeArt kind="ingredient" art={painting} size="100%" onMissing={onMissing} />
    </View>
  ))
}

/** Where to place one, two or three paintings. Later paintings cover earlier ones. */
const PLACES: Record<number, ViewStyle[]> = {
  1: [{ width: '62%', left: '19%', top: 0, bottom: 0, marginVertical: 'auto' }],
  2: [
    { width: '56%', left: '6%', top: '12%' },
    { width: '50%', right: '6%', bottom: '8%' },
  ],
  3: [
    { width: '48%', left: '5%', top: '7%' },
    { width: '44%', right: '5%', top: '26%' },
    { width: '46%', left: '20%', bottom: '4%' },
  ],
}

const WIDE_PLACES: typeof PLACES = {
  1: [{ width: '40%', left: '30%', top: 0, bottom: 0, marginVertical: 'auto' }],
  2: [
    { width: '34%', left: '14%', top: '10%' },
    { width: '30%', right: '16%', bottom: '8%' },
  ],
  3: [
    { width: '30%', left: '7%', top: '12%' },
    { width: '27%', left: '38%', top: '30%' },
    { width: '29%', right: '6%', top: '8%' },
  ],
}

const styles = StyleSheet.create({
  frame: { overflow: 'hidden', borderRadius: radius.lg },
  wide: { height: 212 },
  tall: { aspectRatio: 4 / 5 },
  small: { width: 72, height: 72, borderRadius: radius.md },
  cover: { flex: 1, justifyContent: 'space-between', padding: space.s3 },
  // Keeps the name at the top, because the rest of a note's recipe card may be hidden at first.
  fromTop: { justifyContent: 'flex-start', gap: space.s2 },
  centred: { alignItems: 'center', justifyContent: 'center' },
  mark: { opacity: 0.75 },
  name: { fontSize: 20, lineHeight: 24 },
  largeName: { fontSize: 26, lineHeight: 30 },
  latin: { fontFamily: families.chivoExtraBold, letterSpacing: -0.8 },
  // Arabic letters are taller, and would be cut off at the bottom.
  other: { fontWeight: '800', lineHeight: 36 },
  painting: { position: 'absolute', aspectRatio: 1 },
})
