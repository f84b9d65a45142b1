import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { pigments } from '@fendles/design/pigments'
import { tintedSurface } from '@fendles/design/surfaces'
import type { Theme } from '@fendles/design/theme/theme'

/** A fendle's colour for text and icons, with a matching background. */
export function pigmentPaint(theme: Theme, pigment: FendlePigment | null) {
  if (pigment === null) return { ink: theme.color.secondary, ground: theme.color.well }
  const ink = theme.mode === 'dark' ? pigments[pigment.station].mark : pigment.fill
  return { ink, ground: tintedSurface(theme, pigment).backgroundColor }
}
