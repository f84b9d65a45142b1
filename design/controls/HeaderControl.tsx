import { StyleSheet } from 'react-native'
import type { Glyph } from '../glyphs/icons'
import { SurfacePressable } from '../motion/SurfacePressable'
import { cardSurface } from '../surfaces'
import { useTheme } from '../theme/useTheme'
import { icon, size } from '../tokens'

type Props = {
  glyph: Glyph
  label: string
  onPress?(): void
  busy?: boolean
  testID?: string
}

export function HeaderControl({ glyph: Drawing, label, onPress, busy = false, testID }: Props) {
  const theme = useTheme()
  return (
    <SurfacePressable
      onPress={onPress}
      disabled={busy}
      aria-label={label}
      aria-busy={busy}
      testID={testID}
      surface={(isPressed) => [
        styles.circle,
        cardSurface(theme, { isPressed }),
        busy && styles.busy,
      ]}
    >
      <Drawing color={theme.color.ink} size={icon.row} />
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  circle: {
    width: size.control,
    height: size.control,
    borderRadius: size.control / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  busy: { opacity: 0.4 },
})
