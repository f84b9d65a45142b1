import { FENDLE_COLOUR_STOPS, oklchToHex } from '@fendles/core/fendles/colour'

/** The hue under a point of a strip that runs from 0 to 360 degrees. */
export function hueAtPosition(x: number, width: number): number {
  if (width <= 0) return 0
  return (Math.min(Math.max(x, 0), width) / width) * 360
}

export function positionForHue(hue: number, width: number): number {
  return ((((hue % 360) + 360) % 360) / 360) * width
}

/** The pigment that a custom colour of this hue gets. */
export function hexForHue(hue: number): string {
  return oklchToHex({ ...FENDLE_COLOUR_STOPS.pigment, h: hue })
}
