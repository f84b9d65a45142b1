import { FENDLE_COLOUR_STOPS, oklchToHex } from '@fendles/core/fendles/colour'

export function hueAtPosition(x: number, width: number): number {
  if (width <= 0) return 0
  return (Math.min(Math.max(x, 0), width) / width) * 360
}

export function positionForHue(hue: number, width: number): number {
  return ((((hue % 360) + 360) % 360) / 360) * width
}

export function hexForHue(hue: number): string {
  return oklchToHex({ ...FENDLE_COLOUR_STOPS.pigment, h: hue })
}
