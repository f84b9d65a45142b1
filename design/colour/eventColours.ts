import { fendleColourStops, readStoredFendleColour } from '@fendles/core/fendles/colour'
import type { Palette, ThemeMode } from '../palettes'
import { pigments } from '../pigments'
import type { FendlePigment } from './fendleColour'

/** `eventColour` is the colour of the event's fendle, or of its calendar on the phone. */
export function eventColours(
  theme: { mode: ThemeMode; color: Pick<Palette, 'well' | 'tertiary'> },
  eventColour: string | null,
): { fill: string; ink: string } {
  const { well, tertiary } = theme.color
  return shadesOf(eventColour)?.[theme.mode] ?? { fill: well, ink: tertiary }
}

export function eventDotColour(mode: ThemeMode, eventColour: string | null): string | null {
  return shadesOf(eventColour)?.[mode].ink ?? null
}

/** For a custom colour, this is the nearest standard colour. */
export function fendleEventColour(pigment: FendlePigment | null): string | null {
  return pigment && pigments[pigment.station].fill
}

function shadesOf(eventColour: string | null) {
  const reading = readStoredFendleColour(eventColour)
  if (reading.kind === 'none') return null
  const { station, custom } = reading.paint
  const { fill, mark, tint, deep } = pigments[station]
  const stops = custom === null ? null : fendleColourStops(custom)
  return {
    light: { fill: stops?.tint ?? tint, ink: stops?.pigment ?? fill },
    dark: { fill: stops?.deep ?? deep, ink: stops?.mark ?? mark },
  }
}
