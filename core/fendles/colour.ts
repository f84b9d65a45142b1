import {
  clampChroma,
  converter,
  formatHex,
  modeOklch,
  modeRgb,
  useMode as registerMode,
} from 'culori/fn'
import {
  FENDLE_GREY_MAX_CHROMA,
  FENDLE_STATIONS,
  type FendleStation,
  LEGACY_FENDLE_PIGMENT_STATIONS,
  nearestFendleStation,
} from './stations'

registerMode(modeRgb)
registerMode(modeOklch)
const toOklch = converter('oklch')

/** Lightness 0 to 1, chroma from 0 upward, hue in degrees. */
type Oklch = { l: number; c: number; h: number }

/** The colour of each station (one of twelve named hues), as fendles store it. */
export const FENDLE_STATION_PIGMENTS: Record<FendleStation, string> = {
  vermillion: '#A32A16',
  ochre: '#7F5100',
  fern: '#3A6B01',
  viridian: '#026B63',
  carmine: '#A22544',
  copper: '#904401',
  amethyst: '#6443AB',
  magenta: '#9A2866',
  moss: '#675E02',
  plum: '#84348F',
  azure: '#006878',
  jade: '#006E46',
}

/** One lightness and chroma per role, so that fendles of every hue look equally strong. */
export const FENDLE_COLOUR_STOPS = {
  pigment: { l: 0.475, c: 0.16 },
  gradientTop: { l: 0.53, c: 0.15 },
  tint: { l: 0.9, c: 0.06 },
  subFendleTint: { l: 0.84, c: 0.085 },
  mark: { l: 0.72, c: 0.13 },
  deep: { l: 0.31, c: 0.045 },
}

type FendleColourStops = Record<keyof typeof FENDLE_COLOUR_STOPS, string>

/**
 * Stored when the person chose "no colour". If nothing were stored, the fendle would automatically get a colour again.
 * This is a grey, and greys belong to no station.
 */
export const NO_COLOUR_HEX = '#8a8a8a'

/** Accepts six or three digits, with or without "#". Returns "#" and six digits in lower case. */
export function normalizeHex(text: string): string | null {
  const digits = /^#?([0-9a-f]{3}|[0-9a-f]{6})$/.exec(text.trim().toLowerCase())?.[1]
  if (digits === undefined) return null
  return `#${digits.length === 3 ? digits.replace(/./g, '$&$&') : digits}`
}

/** Red, green and blue (0 to 255) of a "#RRGGBB" text. */
export function parseHex(hex: string): [number, number, number] | null {
  if (!/^#[0-9a-f]{6}$/i.test(hex)) return null
  const value = Number.parseInt(hex.slice(1), 16)
  return [value >> 16, (value >> 8) & 255, value & 255]
}

export function hexToOklch(hex: string): Oklch | null {
  const channels = parseHex(hex)
  if (channels === null) return null
  const [r, g, b] = channels
  const { l, c, h } = toOklch({ mode: 'rgb', r: r / 255, g: g / 255, b: b / 255 })
  return { l, c, h: h ?? 0 }
}

/** Colours outside sRGB keep their lightness and hue, and lose chroma until they fit. */
export function oklchToHex({ l, c, h }: Oklch): string {
  return formatHex(clampChroma({ mode: 'oklch', l, c, h }, 'oklch'))
}

// A cache, because lists and calendars ask for the same few colours many times in every frame.
const cachedStops = new Map<string, FendleColourStops>()
const MAX_CACHED_STOPS = 512

/** The set of colours to draw a fendle with, derived from the hue of its colour. */
export function fendleColourStops(hex: string): FendleColourStops | null {
  const cached = cachedStops.get(hex)
  if (cached !== undefined) return cached
  const colour = hexToOklch(hex)
  if (colour === null) return null

  const colourFor = (role: keyof FendleColourStops) =>
    oklchToHex({ ...FENDLE_COLOUR_STOPS[role], h: colour.h })
  const stops = {
    pigment: colourFor('pigment'),
    gradientTop: colourFor('gradientTop'),
    tint: colourFor('tint'),
    subFendleTint: colourFor('subFendleTint'),
    mark: colourFor('mark'),
    deep: colourFor('deep'),
  }
  if (cachedStops.size >= MAX_CACHED_STOPS) cachedStops.clear()
  cachedStops.set(hex, stops)
  return stops
}

/**
 * The value to store for a colour that a person typed, or null if it isn't a colour. A few hex values are reserved:
 * older builds stored the blue #245a7c for the red station "carmine". If the person types that blue, #245a7d is stored,
 * so that the fendle doesn't turn red.
 */
export function typedFendleColour(text: string): string | null {
  const hex = normalizeHex(text)
  if (hex === null || !(hex in LEGACY_FENDLE_PIGMENT_STATIONS)) return hex
  const lastDigit = Number.parseInt(hex.slice(-1), 16)
  return hex.slice(0, -1) + (lastDigit ^ 1).toString(16)
}

/** `custom` is null if the fendle has its station's own colour. */
type FendlePaint = { station: FendleStation; custom: string | null }
type StoredFendleColour = { kind: 'colour'; paint: FendlePaint } | { kind: 'none' }

const STATION_OF_STORED = new Map<string, FendleStation>([
  ...Object.entries(LEGACY_FENDLE_PIGMENT_STATIONS),
  ...FENDLE_STATIONS.map((name) => [name, name] as const),
  ...FENDLE_STATIONS.map((name) => [FENDLE_STATION_PIGMENTS[name].toLowerCase(), name] as const),
])

/** Reads a fendle's stored colour: a station's name, a hex value from any version of the app, or a custom colour. */
export function readStoredFendleColour(stored: string | null): StoredFendleColour {
  if (stored === null) return { kind: 'none' }
  const hex = normalizeHex(stored)
  const station = STATION_OF_STORED.get(hex ?? stored)
  if (station !== undefined) return { kind: 'colour', paint: { station, custom: null } }

  const colour = hex === null ? null : hexToOklch(hex)
  if (colour === null || colour.c < FENDLE_GREY_MAX_CHROMA) return { kind: 'none' }
  return { kind: 'colour', paint: { station: nearestFendleStation(colour.h), custom: hex } }
}
