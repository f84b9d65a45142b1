/**
 * The twelve named hues for the colours of fendles and people. Never change this list, or people
 * would get other colours: a person's id determines an index in it.
 */
export const FENDLE_STATIONS = [
  'vermillion',
  'ochre',
  'fern',
  'viridian',
  'carmine',
  'copper',
  'amethyst',
  'magenta',
  'moss',
  'plum',
  'azure',
  'jade',
] as const

export type FendleStation = (typeof FENDLE_STATIONS)[number]

/** OKLCH hues in degrees. */
const FENDLE_STATION_HUES: Record<FendleStation, number> = {
  vermillion: 32.2,
  ochre: 71.4,
  fern: 133.6,
  viridian: 185.8,
  carmine: 11.9,
  copper: 51.8,
  amethyst: 293.9,
  magenta: 351.6,
  moss: 102.5,
  plum: 322.8,
  azure: 212.8,
  jade: 159.7,
}

/** Colours with less chroma (in OKLCH) count as grey and have no station. */
export const FENDLE_GREY_MAX_CHROMA = 0.02

/**
 * Colours stored by older builds, and the stations they stand for. The first two are blues, but stand for copper and
 * carmine.
 */
export const LEGACY_FENDLE_PIGMENT_STATIONS: Readonly<Record<string, FendleStation>> = {
  '#1f3a8a': 'copper',
  '#245a7c': 'carmine',
  '#a8331f': 'vermillion',
  '#8a5a0f': 'ochre',
  '#7a4e0b': 'ochre',
  '#416128': 'fern',
  '#14615a': 'viridian',
  '#4b3a78': 'amethyst',
  '#8c2a5e': 'magenta',
  '#605700': 'moss',
  '#743b7b': 'plum',
  '#00606f': 'azure',
  '#006641': 'jade',
}

export function nearestFendleStation(hue: number): FendleStation {
  let nearest: FendleStation = FENDLE_STATIONS[0]
  let smallest = Number.POSITIVE_INFINITY
  for (const station of FENDLE_STATIONS) {
    const distance = hueDistance(hue, FENDLE_STATION_HUES[station])
    if (distance < smallest) {
      nearest = station
      smallest = distance
    }
  }
  return nearest
}

function hueDistance(a: number, b: number): number {
  const apart = Math.abs(a - b) % 360
  return Math.min(apart, 360 - apart)
}
