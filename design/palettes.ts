export type ThemeMode = 'light' | 'dark'

/** The named colours of the newer screens. */
export const palettes = {
  light: {
    mode: 'light',
    content: '#FFFFFF',
    card: '#FFFFFF',
    /** A card over a mood ground, and its edge. */
    glass: 'rgba(252,245,241,0.74)',
    glassEdge: 'rgba(255,255,255,0.65)',
    /** A glass card where nothing may shine through. */
    cardOpaque: '#FCF5F1',
    /** Sheets, menus and docks. */
    float: '#FFFFFF',
    /** Search fields, quiet chips and empty slots. */
    well: '#E9EAEF',
    pressed: '#EDEEF2',
    hairline: '#E2E3E9',
    ink: '#101116',
    secondary: '#565A6B',
    tertiary: '#62667A',
    accent: '#0033A0',
    accentSoft: '#E6EDFF',
    accentOn: '#FFFFFF',
    danger: '#C62B2B',
    scrim: 'rgba(0,0,0,0.35)',
    /** The ground without a mood. */
    flat: '#F8F9FA',
  },
  dark: {
    mode: 'dark',
    content: '#121318',
    card: '#1D1E25',
    glass: '#1D1E25',
    glassEdge: 'rgba(255,255,255,0)',
    cardOpaque: '#1D1E25',
    float: '#292A33',
    well: '#2A2B34',
    pressed: '#262730',
    hairline: '#32333D',
    ink: '#F2F2F6',
    secondary: '#A9ACBB',
    tertiary: '#9498AB',
    accent: '#7AA2FF',
    accentSoft: '#1B2A4F',
    accentOn: '#0E0F13',
    danger: '#FF6E64',
    scrim: 'rgba(0,0,0,0.55)',
    flat: '#0E0F13',
  },
} as const

export type Palette = { mode: ThemeMode } & Record<
  Exclude<keyof typeof palettes.light, 'mode'>,
  string
>
