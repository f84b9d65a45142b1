/*
 * Takes each macronutrient's colour from the theme's paints. The `Record` type requires one for
 * every `Macro`.
 */
import { stationPaint } from '@fendles/design/colour/stationPaint'
import type { Theme } from '@fendles/design/theme/theme'
import type { Macro } from './macroShares'

export function macroPaint(theme: Pick<Theme, 'mode'>): Record<Macro, string> {
  return {
    protein: stationPaint(theme, 'azure').mark,
    carbs: stationPaint(theme, 'ochre').mark,
    fat: stationPaint(theme, 'carmine').mark,
  }
}
