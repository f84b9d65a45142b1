import type { FendleStation } from '@fendles/core/fendles/stations'
import type { ThemeMode } from '../palettes'
import { onPigment, pigments } from '../pigments'
import { stationPigment } from './fendleColour'

/** The shades of a standard colour. */
export function stationPaint({ mode }: { mode: ThemeMode }, station: FendleStation) {
  const { fill, mark, tint, deep } = pigments[station]
  const isDark = mode === 'dark'
  return {
    fill,
    fillInk: onPigment.title,
    mark: isDark ? mark : fill,
    tintSurface: isDark ? deep : tint,
    gradientTop: isDark ? null : stationPigment(station).gradientTop,
  }
}
