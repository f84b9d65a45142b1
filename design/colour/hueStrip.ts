import { FENDLE_COLOUR_STOPS, oklchToHex } from '@fendles/core/fendles/colour'

/** The hue at a position on a strip from 0 to 360 degrees. */
export function hueAtPosition(x: number, width: number): number {
  if (width <= 0) return 0
  return (Math.min(Math.max(x, 0), width) / width) * 360
}

export function positionForHue(hue: number, width: number): number {
  return ((((hue % 360) + 360) % 360) / 360) * width
}

/** The colour in which a custom hue is drawn. */
export function hexForHue(hue: number): string {
  return oklchToHex({ ...FENDLE_COLOUR_STOPS.pigment, h: hue })
}
