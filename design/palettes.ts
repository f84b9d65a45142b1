export type ThemeMode = 'light' | 'dark'

const light = {
  /** Text colours, from strong to weak. */
  ink: '#101116',
  secondary: '#565A6B',
  tertiary: '#62667A',
  /** The main colour, for example for buttons and links. */
  accent: '#0033A0',
  accentSoft: '#E6EDFF',
  /** Text on a solid accent background. */
  onAccent: '#FFFFFF',
  danger: '#C62B2B',
  /** The background of screens without a gradient (`aura.ts`). */
  ground: '#F8F9FA',
  card: '#FFFFFF',
  /** The background of sheets, menus and docks. */
  sheet: '#FFFFFF',
  /** The background of recessed areas, such as search fields, progress bars and empty slots. */
  well: '#E9EAEF',
  /** Slightly stronger than `well`, for example for pressed buttons and selected rows. */
  wellDeep: '#E6E7ED',
  /** A grey that is visible on every background, for example for disabled buttons, handles and missing pictures. */
  stone: '#DDDEE6',
  pressed: '#EDEEF2',
  hairline: '#E2E3E9',
  hairlineOnCard: '#E2E3E9',
  /** Dims the screen, for example behind an open menu. */
  scrim: 'rgba(0,0,0,0.35)',
  /** For maps drawn by the app itself, and behind maps that are still loading. */
  mapLand: '#F5F5F2',
  mapWater: '#CFDDEA',
}

export type Palette = typeof light

const dark: Palette = {
  ink: '#F2F2F6',
  secondary: '#A9ACBB',
  tertiary: '#9498AB',
  accent: '#7AA2FF',
  accentSoft: '#1B2A4F',
  onAccent: '#0E0F13',
  danger: '#FF6E64',
  ground: '#0E0F13',
  card: '#1D1E25',
  sheet: '#292A33',
  well: '#2A2B34',
  wellDeep: '#303139',
  stone: '#3A3B46',
  pressed: '#262730',
  hairline: '#32333D',
  hairlineOnCard: '#3A3B46',
  scrim: 'rgba(0,0,0,0.55)',
  mapLand: '#24262D',
  mapWater: '#131B28',
}

export const palettes: Record<ThemeMode, Palette> = { light, dark }
