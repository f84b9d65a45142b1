import { modeLrgb, modeRgb, useMode as registerMode, wcagContrast } from 'culori/fn'

registerMode(modeRgb)
registerMode(modeLrgb)

/** How well text of one "#RRGGBB" colour reads on another, from 1 to 21; text wants 4.5. */
export function contrastRatio(a: string, b: string): number {
  return wcagContrast(a, b)
}
