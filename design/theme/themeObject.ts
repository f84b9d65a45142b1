import type { FendleStation } from '@fendles/core/fendles/stations'
import {
  accent,
  dark,
  hairline,
  navInactive,
  neutrals,
  state,
  surface,
  surfaceShadow,
  text,
} from '../basePalette'
import { stationPigment } from '../colour/fendleColour'
import type { Shadow } from '../levels'
import type { ThemeMode } from '../palettes'
import { pigments } from '../pigments'

/** What the older screens draw with. */
export type Theme = {
  mode: ThemeMode
  surface: { ground: string; card: string; sunken: string; sunkenDeep: string }
  text: { ink: string; secondary: string; muted: string; mutedOnTint: string }
  accent: { primary: string; tint: string; wash: string; onPrimary: string }
  hairline: string
  hairlineOnCard: string
  navInactive: string
  danger: string
  shadow: Shadow | null
}

export const lightTheme: Theme = {
  mode: 'light',
  surface,
  text,
  accent: {
    primary: accent.primary,
    tint: accent.tint,
    wash: accent.wash,
    onPrimary: surface.card,
  },
  hairline,
  hairlineOnCard: hairline,
  navInactive,
  danger: state.danger,
  shadow: surfaceShadow,
}

export const darkTheme: Theme = {
  mode: 'dark',
  surface: {
    ground: dark.ground,
    card: dark.card,
    sunken: dark.raised,
    sunkenDeep: dark.raisedDeep,
  },
  text: {
    ink: dark.ink,
    secondary: dark.secondary,
    muted: dark.muted,
    mutedOnTint: dark.secondary,
  },
  accent: {
    primary: accent.primaryDark,
    tint: accent.tintDark,
    wash: accent.washDark,
    onPrimary: dark.ground,
  },
  hairline: dark.hairline,
  hairlineOnCard: dark.hairlineOnCard,
  navInactive: dark.navInactive,
  danger: state.dangerDark,
  shadow: null,
}

export const themes = { light: lightTheme, dark: darkTheme }

/** How a colour station is painted on the older screens. */
export function stationPaint({ mode }: Pick<Theme, 'mode'>, station: FendleStation) {
  const { fill, mark, tint, deep } = pigments[station]
  const shared = { fill, fillInk: neutrals.white }
  if (mode === 'dark')
    return {
      ...shared,
      mark,
      tintSurface: deep,
      tintInk: dark.ink,
      tintEyebrow: mark,
      gradientTop: null,
    }
  return {
    ...shared,
    mark: fill,
    tintSurface: tint,
    tintInk: text.ink,
    tintEyebrow: fill,
    gradientTop: stationPigment(station).gradientTop,
  }
}
