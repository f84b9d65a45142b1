import { openLink } from '@fendles/app/base/links/openLink'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { AppText } from '@fendles/design'
import { AlertIcon } from '@fendles/design/glyphs/icons'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import { needsRecovery } from './recipePageModel'

type Props = { recipe: LoadedRecipe; sourceUrl: string | undefined; onReview(): void }

export function RecipeWarnings({ recipe, sourceUrl, onReview }: Props) {
  return (
    <>
      {needsRecovery(recipe.state) && (
        <Warning
          text={RECIPE_WORDING.recoveryBand}
          action={RECIPE_WORDING.review}
          onPress={onReview}
          testID="recipe-recovery-band"
        />
      )}
      {sourceUrl && mayLackParts(recipe) && (
        <Warning
          text={RECIPE_WORDING.mayLackParts}
          action={RECIPE_WORDING.openPage}
          onPress={() => void openLink(sourceUrl)}
          testID="recipe-incomplete-band"
        />
      )}
    </>
  )
}

/**
 * Whether the source may contain more than was read. False once the person has ticked this off under "Details to
 * check".
 */
const mayLackParts = (recipe: LoadedRecipe) =>
  recipe.status === 'ready' &&
  recipe.issues.some(({ field, acknowledged }) => field === 'reading' && !acknowledged)

type WarningProps = { text: string; action: string; onPress(): void; testID: string }

function Warning({ text, action, onPress, testID }: WarningProps) {
  const { danger, accent, well, wellDeep } = useTheme().color
  return (
    <SurfacePressable
      frame={[documentStyles.margins, styles.frame]}
      aria-label={`${text}. ${action}`}
      onPress={onPress}
      testID={testID}
      surface={(isPressed) => [styles.band, { backgroundColor: isPressed ? wellDeep : well }]}
    >
      <AlertIcon color={danger} size={icon.row} />
      <AppText type={RECIPE_TYPE.stateLine} style={styles.text}>
        {text}
      </AppText>
      <AppText type={RECIPE_TYPE.change} color={accent}>
        {action}
      </AppText>
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  frame: { marginTop: space.s4 },
  band: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    gap: space.s3,
    paddingHorizontal: space.s4,
    paddingVertical: space.s2,
    borderRadius: radius.lg,
  },
  text: { flexGrow: 1, flexShrink: 1 },
})
