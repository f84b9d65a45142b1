import { stationPaint } from '@fendles/design/colour/stationPaint'
import type { Theme } from '@fendles/design/theme/theme'

export function recipePaint(theme: Pick<Theme, 'mode'>) {
  const paint = stationPaint(theme, 'vermillion')
  return {
    amount: paint.mark,
    /** The background of a timer once the food should be checked. */
    warnTint: paint.tintSurface,
    /** The background of a timer that has run out. */
    warnFill: paint.fill,
    onWarnFill: paint.fillInk,
  }
}
