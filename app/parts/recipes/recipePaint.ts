import { stationPaint } from '@fendles/design/colour/stationPaint'
import type { Theme } from '@fendles/design/theme/theme'

export function recipePaint(theme: Pick<Theme, 'mode'>) {
  const paint = stationPaint(theme, 'vermillion')
  return {
    amount: paint.mark,
    /** For timers that need attention, pale or filled. */
    warnTint: paint.tintSurface,
    warnFill: paint.fill,
    onWarnFill: paint.fillInk,
  }
}
