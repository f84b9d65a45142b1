import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { AppText } from '@fendles/design'
import { AlertIcon } from '@fendles/design/glyphs/icons'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

/** Asks for a look at changes that the server refused. Until then the recipe takes no others. */
export function RecoveryBand({ onReview }: { onReview(): void }) {
  const { danger, accent, well, wellDeep } = useTheme().color
  const { recoveryBand, review } = RECIPE_WORDING
  return (
    <SurfacePressable
      frame={[documentStyles.margins, styles.frame]}
      aria-label={`${recoveryBand}. ${review}`}
      onPress={onReview}
      testID="recipe-recovery-band"
      surface={(isPressed) => [styles.band, { backgroundColor: isPressed ? wellDeep : well }]}
    >
      <AlertIcon color={danger} size={icon.row} />
      <AppText type={RECIPE_TYPE.stateLine} style={styles.words}>
        {recoveryBand}
      </AppText>
      <AppText type={RECIPE_TYPE.change} color={accent}>
        {review}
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
  words: { flexGrow: 1, flexShrink: 1 },
})
