import { stationPaint } from '@fendles/design/colour/stationPaint'
import type { Theme } from '@fendles/design/theme/theme'

/** The recipes' own colours. All others are those of the theme. */
export function recipePaint(theme: Pick<Theme, 'mode'>) {
  const paint = stationPaint(theme, 'vermillion')
  return {
    /** The amounts of ingredients. */
    amount: paint.mark,
    /** A notice, pale or filled. */
    warnTint: paint.tintSurface,
    warnFill: paint.fill,
    onWarnFill: paint.fillInk,
  }
}
