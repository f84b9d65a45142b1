import { withAlpha } from '../colour/colourText'
import type { Theme } from '../theme/theme'

export type SwitchState = 'off' | 'on' | 'accent' | 'onDisabled'

const WHITE = '#FFFFFF'

/** The colours of track and knob. */
export function switchPaint(state: SwitchState, { mode, color }: Pick<Theme, 'mode' | 'color'>) {
  switch (state) {
    case 'off':
      // See-through, so that the edge stands out from every mood.
      return { track: color.well, edge: withAlpha(color.ink, 0.45), knob: WHITE }
    case 'on':
      // The ink of dark screens is nearly white: a white knob would vanish on it.
      return { ...solid(color.ink), knob: mode === 'dark' ? color.ground : WHITE }
    case 'accent':
      return solid(color.accent)
    case 'onDisabled':
      return solid(mode === 'dark' ? withAlpha(color.tertiary, 0.55) : color.tertiary)
  }
}

function solid(colour: string) {
  return { track: colour, edge: colour, knob: WHITE }
}
