import { useColorScheme } from 'react-native'

/** Fonts that the app already loads. */
export const fonts = {
  hand: 'InstrumentSans_600SemiBold',
  sans: 'InstrumentSans_400Regular',
  sansMedium: 'InstrumentSans_600SemiBold',
  sansBold: 'InstrumentSans_700Bold',
} as const

export const light = {
  background: '#fbfaf5',
  surface: '#ffffff',
  border: '#232a3d',
  text: '#232a3d',
  textMuted: '#8b91a5',
  textSecondary: '#5a6280',
  accent: '#2a4fd6',
  accentText: '#ffffff',
  accentSoft: '#eef2ff',
  warning: '#d9930d',
  warningBg: '#fff8d6',
  danger: '#c0392b',
  paper: '#fbfaf5',
  ink: '#232a3d',
  /** The background of cards, which isn't white in dark mode. */
  white: '#ffffff',
  blue: '#2a4fd6',
  red: '#c0392b',
  green: '#2e8b57',
  amber: '#d9930d',
  noteFill: '#eef2ff',
  highlight: '#fff8d6',
  shadowSoft: 'rgba(35,42,61,.25)',
  dotColor: 'rgba(42,79,214,.22)',
  toggleTrackOff: '#e6e2d8',
  divider: 'rgba(35,42,61,.3)',
  chipPalette: ['#dbe4ff', '#dcf0de', '#fbeecb', '#f3dcef', '#d8efec', '#efe4d6'],
  /** The same hues for selected chips. */
  chipPaletteDeep: ['#1e3f8f', '#1f6b43', '#8a5a12', '#8a2a4a', '#1c5c56', '#6b4423'],
}

export type SketchTheme = typeof light

const dark: SketchTheme = {
  background: '#17191f',
  surface: '#20232c',
  border: '#e8e6df',
  text: '#e8e6df',
  textMuted: '#8b91a5',
  textSecondary: '#a7adc0',
  accent: '#7d93f5',
  accentText: '#0f1116',
  accentSoft: '#232842',
  warning: '#e6b653',
  warningBg: '#3a3620',
  danger: '#e6786b',
  paper: '#17191f',
  ink: '#e8e6df',
  white: '#20232c',
  blue: '#7d93f5',
  red: '#e6786b',
  green: '#63b98a',
  amber: '#e6b653',
  noteFill: '#232842',
  highlight: '#3a3620',
  shadowSoft: 'rgba(0,0,0,.55)',
  dotColor: 'rgba(125,147,245,.20)',
  toggleTrackOff: '#3a3d47',
  divider: 'rgba(232,230,223,.3)',
  chipPalette: ['#2b3352', '#26382c', '#453c26', '#3d2b3a', '#26383a', '#3a3228'],
  chipPaletteDeep: ['#3a5bc7', '#2f8f5e', '#b8791c', '#a83f68', '#2c8078', '#8f5c34'],
}

/** Follows the phone's light or dark mode, not the one that the person has chosen in the app. */
export function useTheme(): SketchTheme {
  return useColorScheme() === 'dark' ? dark : light
}
