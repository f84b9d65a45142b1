import type { Glyph } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import { VIEWER_BAR_HEIGHT } from './viewerBarHeight'

type Props = { label: string; glyph: Glyph; isDisabled?: boolean; onPress(): void }

export function ViewerMark({ label, glyph: Glyph, isDisabled = false, onPress }: Props) {
  const { ink, tertiary } = useTheme().color
  return (
    <PlainPressable
      target="glyph"
      aria-label={label}
      disabled={isDisabled}
      onPress={onPress}
      style={styles.mark}
    >
      <Glyph color={isDisabled ? tertiary : ink} size={icon.row} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  mark: {
    width: size.control,
    height: VIEWER_BAR_HEIGHT,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
