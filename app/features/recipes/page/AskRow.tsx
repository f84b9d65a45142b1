import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { AppText } from '@fendles/design'
import { GlyphDisc } from '@fendles/design/controls/GlyphDisc'
import { SendIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

/** A button that looks like the text field it opens. */
export function AskRow({ onPress }: { onPress(): void }) {
  const { well, card, secondary, ink } = useTheme().color
  return (
    <PlainPressable
      target="row"
      aria-label={RECIPE_WORDING.ask}
      onPress={onPress}
      style={[documentStyles.margins, styles.row, { backgroundColor: well }]}
      testID="recipe-ask"
    >
      <AppText type="body" color={secondary} style={styles.text}>
        {RECIPE_WORDING.ask}
      </AppText>
      <GlyphDisc color={card} diameter={size.chip}>
        <SendIcon color={ink} size={icon.mark} />
      </GlyphDisc>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    marginTop: space.s8,
    paddingVertical: space.s2,
    paddingLeft: space.s4,
    paddingRight: space.s2,
    borderRadius: radius.xl,
  },
  text: { flex: 1 },
})
