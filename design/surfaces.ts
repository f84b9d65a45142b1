import type { FendlePigment } from './colour/fendleColour'
import { palettes, type ThemeMode } from './palettes'
import { pigments } from './pigments'

const softShadow = shadow({ color: '#101116', opacity: 0.06, radius: 8, y: 2, elevation: 2 })
const tightShadow = shadow({ color: '#101116', opacity: 0.06, radius: 2, y: 1, elevation: 0 })
const noShadow = shadow({ color: 'transparent', opacity: 0, radius: 0, y: 0, elevation: 0 })

export type CardPaint = ReturnType<typeof cardPaint>

/** Light cards are translucent if the screen has a coloured background (a "mood"). */
export function cardPaint(mode: ThemeMode, { onMood }: { onMood: boolean }) {
  const { card, hairline, pressed } = palettes[mode]
  if (mode === 'dark')
    return {
      backgroundColor: card,
      borderColor: hairline,
      borderWidth: 0.5,
      shadow: noShadow,
      /** An opaque colour, for places where nothing may show through. */
      opaque: card,
      pressed,
    }
  return {
    backgroundColor: onMood ? 'rgba(252,245,241,0.74)' : card,
    borderColor: 'rgba(255,255,255,0.65)',
    borderWidth: 1,
    shadow: softShadow,
    opaque: onMood ? '#FCF5F1' : card,
    pressed,
  }
}

/** The style of surfaces that float over a screen, such as menus and toolbars. */
export function sheetPaint(mode: ThemeMode) {
  const { sheet, hairline } = palettes[mode]
  const isDark = mode === 'dark'
  return {
    backgroundColor: sheet,
    borderColor: isDark ? hairline : 'transparent',
    borderWidth: isDark ? 0.5 : 0,
    shadow: isDark
      ? shadow({ color: '#000000', opacity: 0.5, radius: 24, y: 8, elevation: 8 })
      : shadow({ color: '#101116', opacity: 0.12, radius: 24, y: 8, elevation: 8 }),
    shadowTight: isDark ? noShadow : tightShadow,
  }
}

type State = { isPressed?: boolean }

/** The style of a raised surface, such as a card, a list group or a header control. */
export function cardSurface({ card }: { card: CardPaint }, { isPressed }: State = {}) {
  const { backgroundColor, borderColor, borderWidth, pressed, shadow } = card
  return {
    ...shadow,
    backgroundColor: isPressed ? pressed : backgroundColor,
    borderColor,
    borderWidth,
  }
}

/** Looks the same in light and dark mode. */
export function pigmentSurface({ fill }: FendlePigment) {
  return { ...softShadow, backgroundColor: fill }
}

export function tintedSurface({ mode }: { mode: ThemeMode }, { station, tint }: FendlePigment) {
  return { ...softShadow, backgroundColor: mode === 'dark' ? pigments[station].deep : tint }
}

type ShadowShape = { color: string; opacity: number; radius: number; y: number; elevation: number }

function shadow({ color, opacity, radius, y, elevation }: ShadowShape) {
  return {
    shadowColor: color,
    shadowOpacity: opacity,
    shadowRadius: radius,
    shadowOffset: { width: 0, height: y },
    elevation,
  }
}
