import { accent, neutrals } from '../basePalette'
import { withAlpha } from '../colour/colourText'
import type { DesignTheme } from '../theme/designTheme'

export type SwitchState = 'off' | 'on' | 'accent' | 'onDisabled'

/** The colours of track and knob. Light screens of both kinds take the base palette's. */
export function switchPaint(state: SwitchState, theme?: Pick<DesignTheme, 'mode' | 'color'>) {
  if (theme?.mode !== 'dark') return lightPaint[state]
  const { color } = theme
  switch (state) {
    case 'off':
      return { track: color.well, edge: color.hairline, knob: neutrals.white }
    case 'on':
      // The ink of dark screens is nearly white: a white knob would vanish on it.
      return { ...solid(color.ink), knob: color.flat }
    case 'accent':
      return solid(color.accent)
    case 'onDisabled':
      return solid(withAlpha(color.tertiary, 0.55))
  }
}

const lightPaint = {
  off: { track: neutrals.stone, edge: neutrals.hairlineWarm, knob: neutrals.white },
  on: solid(neutrals.ink),
  accent: solid(accent.primary),
  onDisabled: solid(neutrals.navInactive),
}

function solid(colour: string) {
  return { track: colour, edge: colour, knob: neutrals.white }
}
