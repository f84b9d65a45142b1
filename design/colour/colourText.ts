import { parseHex } from '@fendles/core/fendles/colour'

/** Converts a "#RRGGBB" colour to rgba() with the given opacity. */
export function withAlpha(hex: string, alpha: number): string {
  const channels = parseHex(hex)
  if (channels === null) throw new Error(`withAlpha: not a #RRGGBB colour: ${hex}`)
  return `rgba(${[...channels, alpha].join(', ')})`
}

/** How much a coloured surface darkens while it is pressed. */
export const PRESS_DARKEN = 0.06

/** Darkens a "#RRGGBB" colour by reducing every channel by the fraction `amount`. */
export function darken(hex: string, amount: number): string {
  const channels = parseHex(hex)
  if (channels === null) throw new Error(`not a #RRGGBB hex: ${hex}`)
  const digits = channels.map((channel) =>
    Math.round(channel * (1 - amount))
      .toString(16)
      .padStart(2, '0'),
  )
  return `#${digits.join('')}`.toUpperCase()
}
