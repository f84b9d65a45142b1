import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import type { Glyph } from '../glyphs/icons'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { icon, size } from '../tokens'

type Props = {
  label: string
  glyph: Glyph
  isDisabled?: boolean
  onPress(): void
  style?: StyleProp<ViewStyle>
}

/** An icon button without a background, as in toolbars. */
export function GlyphButton({ label, glyph: Drawing, isDisabled = false, onPress, style }: Props) {
  const { ink, tertiary } = useTheme().color
  return (
    <PlainPressable
      target="glyph"
      aria-label={label}
      disabled={isDisabled}
      onPress={onPress}
      style={[styles.button, style]}
    >
      <Drawing color={isDisabled ? tertiary : ink} size={icon.row} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  button: {
    width: size.search,
    height: size.search,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
