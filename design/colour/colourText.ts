import { parseHex } from '@fendles/core/fendles/colour'

export function withAlpha(hex: string, alpha: number): string {
  const channels = parseHex(hex)
  if (channels === null) throw new Error(`withAlpha: not a #RRGGBB colour: ${hex}`)
  return `rgba(${[...channels, alpha].join(', ')})`
}

export const PRESS_DARKEN = 0.06

/** `amount` is a fraction from 0 to 1. */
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
