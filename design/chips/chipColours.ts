import { withAlpha } from '../colour/colourText'
import type { FendlePigment } from '../colour/fendleColour'
import type { Palette } from '../palettes'
import { onPigment } from '../pigments'

/** The opacity of the icon that clears the filter, on a fendle's colour and on a neutral chip. */
const clearAlpha = { pigment: 0.7, stone: 0.55 }

/** `pigment` is null if the fendle has no colour. */
export function scopeChipColours(pigment: Pick<FendlePigment, 'fill'> | null, color: Palette) {
  if (pigment === null) return coloursOn('stone', color.stone, color.ink)
  return coloursOn('pigment', pigment.fill, onPigment.title)
}

function coloursOn(kind: keyof typeof clearAlpha, fill: string, ink: string) {
  return { fill, text: ink, counter: withAlpha(ink, 0.8), clear: withAlpha(ink, clearAlpha[kind]) }
}
