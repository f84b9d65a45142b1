import { darken, PRESS_DARKEN } from '../colour/colourText'
import { pigmentShadow } from '../levels'
import { type PigmentName, pigments } from '../pigments'
import type { DesignTheme } from '../theme/designTheme'

type State = { isPressed?: boolean }

/** A raised surface, as cards, list groups and header controls have it. */
export function cardSurface({ level1 }: Pick<DesignTheme, 'level1'>, { isPressed }: State = {}) {
  const { backgroundColor, borderColor, borderWidth, pressed, shadow } = level1
  return {
    ...shadow,
    backgroundColor: isPressed ? pressed : backgroundColor,
    borderColor,
    borderWidth,
  }
}

/** A block of a pigment, the same in light and dark mode. */
export function pigmentSurface(pigment: PigmentName, { isPressed }: State = {}) {
  const { fill } = pigments[pigment]
  return { ...pigmentShadow, backgroundColor: isPressed ? darken(fill, PRESS_DARKEN) : fill }
}
