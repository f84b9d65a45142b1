import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { AppText } from '@fendles/design'
import { AlertIcon } from '@fendles/design/glyphs/icons'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = { text: string; action: string; onPress(): void; testID: string }

export function WarningBand({ text, action, onPress, testID }: Props) {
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
