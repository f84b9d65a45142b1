// Only for tests.

import { modeLrgb, modeRgb, useMode as registerMode, wcagContrast } from 'culori/fn'

registerMode(modeRgb)
registerMode(modeLrgb)

/** From 1 to 21. Text needs at least 4.5. */
export function contrastRatio(a: string, b: string): number {
  return wcagContrast(a, b)
}
