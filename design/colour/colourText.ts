import { parseHex } from '@fendles/core/fendles/colour'

/** A "#RRGGBB" colour as an rgba text that lets the ground shine through. */
export function withAlpha(hex: string, alpha: number): string {
  const channels = parseHex(hex)
  if (channels === null) throw new Error(`withAlpha: not a #RRGGBB colour: ${hex}`)
  return `rgba(${[...channels, alpha].join(', ')})`
}

/** The share by which a pigment's fill darkens while it is pressed. */
export const PRESS_DARKEN = 0.06

/** A "#RRGGBB" colour with every channel lowered by the share `amount`. */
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
