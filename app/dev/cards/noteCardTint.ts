import { hexToOklch, oklchToHex } from '@fendles/core/fendles/colour'

const TINT = { l: 0.84, c: 0.075 }

/** A light background colour with the hue of `hex`. Null if `hex` isn't a colour. */
export function noteCardTint(hex: string): string | null {
  const colour = hexToOklch(hex)
  return colour && oklchToHex({ l: TINT.l, c: Math.min(TINT.c, colour.c), h: colour.h })
}
