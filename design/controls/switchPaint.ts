import { withAlpha } from '../colour/colourText'
import type { Theme } from '../theme/theme'

type SwitchState = { isOn: boolean; isDisabled: boolean }

const WHITE = '#FFFFFF'

export function switchPaint(
  { isOn, isDisabled }: SwitchState,
  { mode, color }: Pick<Theme, 'mode' | 'color'>,
) {
  // A translucent border stands out on every background.
  if (!isOn) return { track: color.well, edge: withAlpha(color.ink, 0.45), knob: WHITE }
  if (!isDisabled) return solid(color.accent)
  return solid(mode === 'dark' ? withAlpha(color.tertiary, 0.55) : color.tertiary)
}

function solid(colour: string) {
  return { track: colour, edge: colour, knob: WHITE }
}
