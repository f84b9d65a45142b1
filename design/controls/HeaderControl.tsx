import { StyleSheet } from 'react-native'
import { cardSurface } from '../cards/surfaces'
import type { Glyph } from '../glyphs/icons'
import { SurfacePressable } from '../motion/SurfacePressable'
import type { DesignTheme } from '../theme/designTheme'
import { icon, size, space } from '../tokens'

type Props = {
  theme: DesignTheme
  glyph: Glyph
  label: string
  onPress?(): void
  /** Filled with the accent colour. */
  accent?: boolean
  /** What a plain control is made of: a raised card or a recessed well. */
  tone?: 'card' | 'well'
  /** Its work is running: it can't be pressed again yet. */
  busy?: boolean
  testID?: string
}

/** The round button of a screen's header. */
export function HeaderControl({ theme, glyph: Drawing, label, onPress, testID, ...look }: Props) {
  const { accent = false, tone = 'card', busy = false } = look
  const { color } = theme
  return (
    <SurfacePressable
      onPress={onPress}
      disabled={busy}
      aria-label={label}
      aria-busy={busy}
      testID={testID}
      hitSlop={space.s1}
      surface={(isPressed) => [
        styles.circle,
        paint(theme, { accent, tone, isPressed }),
        busy && styles.busy,
      ]}
    >
      <Drawing color={accent ? color.accentOn : color.ink} size={icon.row} />
    </SurfacePressable>
  )
}

type Look = { accent: boolean; tone: 'card' | 'well'; isPressed: boolean }

function paint(theme: DesignTheme, { accent, tone, isPressed }: Look) {
  const { color, level1 } = theme
  if (accent) return { backgroundColor: color.accent }
  if (tone === 'well') return { backgroundColor: isPressed ? level1.pressed : color.well }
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
