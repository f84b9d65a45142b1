import { hexToOklch, typedFendleColour } from '@fendles/core/fendles/colour'
import { FENDLE_GREY_MAX_CHROMA } from '@fendles/core/fendles/stations'
import { palettes } from '../palettes'
import { deltaE2000Hex } from './colourDistance'
import { pigmentOfStoredColour } from './fendleColour'

/** A fendle colour closer to the accent colour than this would look like a button. */
const MIN_DISTANCE_TO_ACCENT = 11
/** Chosen so that no two standard colours count as too similar: ochre and copper are 9.54 apart. */
const MIN_DISTANCE_TO_NEIGHBOUR = 9.5

type Neighbour = { name: string; hex: string | null }
type ColourVerdict = { kind: 'ok' } | { kind: 'blocked' | 'warning'; reason: string }

/** Checks a colour that was typed for a fendle, using the colour in which the fendle would be drawn. */
export function checkFendleColour(
  candidate: string,
  neighbours: readonly Neighbour[],
): ColourVerdict {
  const pigment = pigmentOfStoredColour(typedFendleColour(candidate))?.fill
  if (pigment === undefined) return { kind: 'ok' }

  if (deltaE2000Hex(pigment, palettes.light.accent) < MIN_DISTANCE_TO_ACCENT)
    return {
      kind: 'blocked',
      reason:
        'Too close to the blue the app uses for buttons, links and the selected row. A fendle in this colour would look tappable. Try a deeper, lighter or greener blue.',
    }

  const close = neighbours.find(({ hex }) => hex !== null && isCloseTo(pigment, hex))
  if (close === undefined) return { kind: 'ok' }
  return {
    kind: 'warning',
    reason: `Close to ${close.name}. Two fendles this similar are hard to tell apart at a glance.`,
  }
}

function isCloseTo(pigment: string, hex: string): boolean {
  const colour = hexToOklch(hex)
  if (colour === null || colour.c < FENDLE_GREY_MAX_CHROMA) return false
  return deltaE2000Hex(pigment, hex) < MIN_DISTANCE_TO_NEIGHBOUR
}
