export type ThemeMode = 'light' | 'dark'

/** Every colour that changes with the mode. */
const light = {
  /** Text, from the strongest to the quietest. */
  ink: '#101116',
  secondary: '#565A6B',
  tertiary: '#62667A',
  /** What can be pressed, its pale background, and what is drawn on the accent itself. */
  accent: '#0033A0',
  accentSoft: '#E6EDFF',
  onAccent: '#FFFFFF',
  danger: '#C62B2B',
  /** A screen without a mood. */
  ground: '#F8F9FA',
  card: '#FFFFFF',
  /** Sheets, menus and docks. */
  sheet: '#FFFFFF',
  /** What lies deeper than its ground: search fields, tracks, empty slots. */
  well: '#E9EAEF',
  /** A well that is pressed, a row that is picked. */
  wellDeep: '#E6E7ED',
  /** A grey that stands out on every ground: disabled buttons, a fendle without a colour. */
  stone: '#DDDEE6',
  /** A card or row under the finger. */
  pressed: '#EDEEF2',
  hairline: '#E2E3E9',
  hairlineOnCard: '#E2E3E9',
  /** Dims the screen behind a sheet. */
  scrim: 'rgba(0,0,0,0.35)',
  /** The world where it is drawn by the app itself. */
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
