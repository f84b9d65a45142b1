import { parseHex } from '@fendles/core/fendles/colour'
import { differenceCiede2000, modeLab65, modeRgb, useMode as registerMode } from 'culori/fn'

registerMode(modeRgb)
registerMode(modeLab65)
const ciede2000 = differenceCiede2000()

/** The visual difference between two "#RRGGBB" colours (CIEDE2000). Below about 10 they are easily confused. */
export function deltaE2000Hex(first: string, second: string): number {
  return ciede2000(asRgb(first), asRgb(second))
}

function asRgb(hex: string) {
  const channels = parseHex(hex)
  if (channels === null) throw new Error(`not a #RRGGBB hex: ${hex}`)
  const [r, g, b] = channels
  return { mode: 'rgb' as const, r: r / 255, g: g / 255, b: b / 255 }
}
