import { fendleColourStops, readStoredFendleColour } from '@fendles/core/fendles/colour'
import { FENDLE_STATIONS, type FendleStation } from '@fendles/core/fendles/stations'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { pigments } from '../pigments'

/** The colours in which a top-level fendle and everything nested in it are drawn. */
export type FendlePigment = {
  /** The standard colour. For a custom colour, the one with the nearest hue. */
  station: FendleStation
  fill: string
  gradientTop: string
  tint: string
  subFendleTint: string
}

/** Null if the stored colour is missing, unreadable or grey. */
export function pigmentOfStoredColour(stored: string | null): FendlePigment | null {
  const reading = readStoredFendleColour(stored)
  if (reading.kind === 'none') return null
  const { station, custom } = reading.paint
  return custom === null ? stationPigment(station) : pigmentFrom(station, custom)
}

export function stationPigment(station: FendleStation): FendlePigment {
  const { fill, tint } = pigments[station]
  return { ...pigmentFrom(station, fill), fill, tint }
}

export function stationSwatches(usedColours: readonly string[]) {
  const taken = new Set(usedColours.map((colour) => pigmentOfStoredColour(colour)?.fill))
  return FENDLE_STATIONS.map((station) => {
    const hex = pigments[station].fill
    const label = startWithCapital(station)
    return { station, label, hex, taken: taken.has(hex) }
  })
}

function pigmentFrom(station: FendleStation, hex: string): FendlePigment {
  const stops = fendleColourStops(hex)
  if (stops === null) throw new Error(`not a #RRGGBB hex: ${hex}`)
  const { pigment, gradientTop, tint, subFendleTint } = stops
  return { station, fill: pigment, gradientTop, tint, subFendleTint }
}
