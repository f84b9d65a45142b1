import { StyleSheet } from 'react-native'
import type { Glyph } from '../glyphs/icons'
import { SurfacePressable } from '../motion/SurfacePressable'
import { cardSurface } from '../surfaces'
import type { Theme } from '../theme/theme'
import { useTheme } from '../theme/useTheme'
import { icon, size } from '../tokens'

type Props = {
  glyph: Glyph
  label: string
  onPress?(): void
  accent?: boolean
  /** Ignored if `accent` is set. */
  tone?: 'card' | 'well'
  busy?: boolean
  testID?: string
}

export function HeaderControl({ glyph: Drawing, label, onPress, testID, ...look }: Props) {
  const theme = useTheme()
  const { accent = false, tone = 'card', busy = false } = look
  const { color } = theme
  return (
    <SurfacePressable
      onPress={onPress}
      disabled={busy}
      aria-label={label}
      aria-busy={busy}
      testID={testID}
      surface={(isPressed) => [
        styles.circle,
        paint(theme, { accent, tone, isPressed }),
        busy && styles.busy,
      ]}
    >
      <Drawing color={accent ? color.onAccent : color.ink} size={icon.row} />
    </SurfacePressable>
  )
}

type Look = { accent: boolean; tone: 'card' | 'well'; isPressed: boolean }

function paint(theme: Theme, { accent, tone, isPressed }: Look) {
  const { color } = theme
  if (accent) return { backgroundColor: color.accent }
  if (tone === 'well') return { backgroundColor: isPressed ? color.pressed : color.well }
  return cardSurface(theme, { isPressed })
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
