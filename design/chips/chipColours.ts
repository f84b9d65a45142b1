import { dark, neutrals } from '../basePalette'
import { withAlpha } from '../colour/colourText'
import type { FendlePigment } from '../colour/fendleColour'
import type { ThemeMode } from '../palettes'

/** What a chip is filled with: a fendle's pigment, stone, or the tint of a kind. */
type ChipFill = 'pigment' | 'stone' | 'tint'

const clearAlpha: Record<ChipFill, number> = { pigment: 0.7, stone: 0.55, tint: 0.6 }

/** The colour of the clear cross on a chip whose words are written in `ink`. */
export function clearColorOn(fill: ChipFill, ink: string): string {
  return withAlpha(ink, clearAlpha[fill])
}

/** The colours of the active chip of a fendle, which may have no colour. */
export function scopeChipRegister(pigment: Pick<FendlePigment, 'fill'> | null, mode: ThemeMode) {
  if (pigment !== null) return register('pigment', pigment.fill, neutrals.white)
  if (mode === 'dark') return register('stone', dark.hairlineOnCard, dark.ink)
  return register('stone', neutrals.stoneDeep, neutrals.ink)
}

function register(kind: ChipFill, fill: string, ink: string) {
  return { fill, text: ink, counter: withAlpha(ink, 0.8), clear: clearColorOn(kind, ink) }
}

/** Only a filter that the person applied can be cleared from its chip. */
export function scopeChipShowsClear(origin: string): boolean {
  return origin === 'applied'
}
