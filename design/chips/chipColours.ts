import { neutrals } from '../basePalette'
import { withAlpha } from '../colour/colourText'
import type { FendlePigment } from '../colour/fendleColour'

/** What a chip is filled with: a fendle's pigment, stone, or the tint of a kind. */
export type ChipFill = 'pigment' | 'stone' | 'tint'

/** The colour of the clear cross; on a tint it is the kind's deep ink. */
export function clearColorOn(fill: 'pigment' | 'stone'): string
export function clearColorOn(fill: 'tint', deepInk: string): string
export function clearColorOn(fill: ChipFill, deepInk?: string): string {
  switch (fill) {
    case 'pigment':
      return withAlpha(neutrals.white, 0.7)
    case 'stone':
      return withAlpha(neutrals.ink, 0.55)
    case 'tint':
      if (!deepInk) throw new Error('clearColorOn("tint") needs the kind deep ink')
      return withAlpha(deepInk, 0.6)
  }
}

/** The colours of the active chip of a fendle, which may have no colour. */
export function scopeChipRegister(pigment: Pick<FendlePigment, 'fill'> | null) {
  if (pigment === null)
    return {
      fill: neutrals.stoneDeep,
      text: neutrals.ink,
      counter: withAlpha(neutrals.ink, 0.6),
      clear: clearColorOn('stone'),
    }
  return {
    fill: pigment.fill,
    text: neutrals.white,
    counter: withAlpha(neutrals.white, 0.6),
    clear: clearColorOn('pigment'),
  }
}

/** Only a filter that the person applied can be cleared from its chip. */
export function scopeChipShowsClear(origin: string): boolean {
  return origin === 'applied'
}

export function sortControlColor(isDefault: boolean): string {
  return isDefault ? neutrals.secondary : neutrals.ink
}
