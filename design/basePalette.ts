import { pigmentShadow } from './levels'
import { palettes } from './palettes'

/**
 * The colours of the older screens, which draw with the theme object. They follow the newer
 * palettes, so that both kinds of screen look like one app.
 */
const { light, dark: night } = palettes

export const neutrals = {
  ink: light.ink,
  secondary: light.secondary,
  muted: light.tertiary,
  mutedOnTint: '#505466',
  white: '#FFFFFF',
  /** Switch and meter tracks, media boxes, code. */
  stone: light.well,
  /** Disabled buttons and selected fills. */
  stoneDeep: '#DDDEE6',
  hairline: light.hairline,
  hairlineCool: light.hairline,
  hairlineWarm: '#E9E2DD',
  navInactive: light.tertiary,
}

export const text = {
  ink: neutrals.ink,
  secondary: neutrals.secondary,
  muted: neutrals.muted,
  mutedOnTint: neutrals.mutedOnTint,
}

export const surface = {
  ground: light.flat,
  card: light.card,
  sunken: '#F0F1F5',
  sunkenDeep: '#E6E7ED',
}

export const accent = {
  primary: light.accent,
  tint: light.accentSoft,
  wash: '#F3F6FF',
  primaryDark: night.accent,
  tintDark: night.accentSoft,
  washDark: '#161D33',
  /** The calendar's day squares. */
  bright: '#2F66E8',
}

export const state = { danger: light.danger, dangerDark: night.danger }
export const hairline = neutrals.hairline
export const navInactive = neutrals.navInactive

/** Under light cards. */
export const surfaceShadow = pigmentShadow

export const dark = {
  ground: night.flat,
  card: night.card,
  raised: night.well,
  raisedDeep: '#303139',
  ink: night.ink,
  secondary: night.secondary,
  muted: night.tertiary,
  hairline: night.hairline,
  hairlineOnCard: '#3A3B46',
  navInactive: night.tertiary,
}

/** A fendle without a colour: a neutral square, drawn with an edge. */
export const fendleOverflow = { ground: neutrals.stone, ink: neutrals.secondary }
