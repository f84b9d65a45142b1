import { withAlpha } from '@fendles/design/colour/colourText'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { onPigment } from '@fendles/design/pigments'
import { cardSurface, pigmentSurface } from '@fendles/design/surfaces'
import type { Theme } from '@fendles/design/theme/theme'

export type PanelPaint = ReturnType<typeof panelPaint>

/** Without a pigment, the panel looks like a card. */
export function panelPaint(theme: Theme, pigment: FendlePigment | null) {
  const { ink, secondary, hairlineOnCard, well } = theme.color
  if (pigment === null)
    return { surface: cardSurface(theme), ink, secondary, line: hairlineOnCard, placeholder: well }
  return {
    surface: pigmentSurface(pigment),
    ink: onPigment.title,
    secondary: onPigment.body,
    line: withAlpha(onPigment.title, 0.2),
    placeholder: withAlpha(onPigment.title, 0.18),
  }
}
