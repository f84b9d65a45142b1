import { type Aura, auraOf } from '../aura'
import { withAlpha } from '../colour/colourText'
import type { GroundTarget } from '../grounds'
import { type Kind, kindPigments } from '../kinds'
import { type Palette, palettes, type ThemeMode } from '../palettes'
import { pigments } from '../pigments'
import { type CardPaint, cardPaint, sheetPaint } from '../surfaces'

/** All colours of a screen. They depend on its background (the ground) and on dark mode. */
export type Theme = {
  mode: ThemeMode
  color: Palette
  /** The gradient behind the screen; null on a plain ground and in dark mode. */
  aura: Aura | null
  card: CardPaint
  sheet: ReturnType<typeof sheetPaint>
}

/** Greys for coloured grounds. They are translucent, so that they suit every colour of the gradient. */
const greysOnMood = {
  well: withAlpha('#3B3F7A', 0.12),
  wellDeep: withAlpha('#3B3F7A', 0.14),
  hairline: withAlpha('#3B3F7A', 0.14),
}

export function themeFor(mode: ThemeMode, target: GroundTarget): Theme {
  const aura = mode === 'dark' || target === 'plain' ? null : auraOf(target)
  return {
    mode,
    color: aura === null ? palettes[mode] : { ...palettes[mode], ...greysOnMood },
    aura,
    card: cardPaint(mode, { onMood: aura !== null }),
    sheet: sheetPaint(mode),
  }
}

type Paints = Pick<Theme, 'mode' | 'color'>

export function kindMark(theme: Paints, kind: Kind): string {
  const pigment = kindPigments[kind]
  if (pigment === null) return theme.color.secondary
  return pigments[pigment][theme.mode === 'dark' ? 'mark' : 'fill']
}

export function kindTint(theme: Paints, kind: Kind): string {
  const pigment = kindPigments[kind]
  if (pigment === null) return theme.color.well
  return pigments[pigment][theme.mode === 'dark' ? 'deep' : 'tint']
}
