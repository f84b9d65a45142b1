import { withAlpha } from '../colour/colourText'
import type { FendlePigment } from '../colour/fendleColour'
import type { Palette } from '../palettes'
import { onPigment } from '../pigments'

/** What a chip is filled with: a fendle's pigment, stone, or the tint of a kind. */
type ChipFill = 'pigment' | 'stone' | 'tint'

const clearAlpha: Record<ChipFill, number> = { pigment: 0.7, stone: 0.55, tint: 0.6 }

/** The colour of the clear cross on a chip whose words are written in `ink`. */
export function clearColorOn(fill: ChipFill, ink: string): string {
  return withAlpha(ink, clearAlpha[fill])
}

/** The colours of the active chip of a fendle, which may have no colour. */
export function scopeChipRegister(pigment: Pick<FendlePigment, 'fill'> | null, color: Palette) {
  if (pigment === null) return register('stone', color.stone, color.ink)
  return register('pigment', pigment.fill, onPigment.title)
}

function register(kind: ChipFill, fill: string, ink: string) {
  return { fill, text: ink, counter: withAlpha(ink, 0.8), clear: clearColorOn(kind, ink) }
}

/** Only a filter that the person applied can be cleared from its chip. */
export function scopeChipShowsClear(origin: string): boolean {
  return origin === 'applied'
}
