import { dark, neutrals } from '../basePalette'
import type { DesignTheme } from '../theme/designTheme'

/** The colours of the frames inside sheets. */
export function sheetPaint({ mode, color }: DesignTheme) {
  const isDark = mode === 'dark'
  return {
    surface: color.float,
    /** The hairline along the sheet's top edge. */
    edge: isDark ? dark.hairlineOnCard : neutrals.hairlineWarm,
    hairline: isDark ? dark.hairlineOnCard : color.hairline,
    ink: color.ink,
    /** On buttons filled with ink. */
    onInk: color.float,
    secondary: color.secondary,
    muted: color.tertiary,
    stone: isDark ? dark.hairlineOnCard : neutrals.stone,
  }
}

export type SheetPaint = ReturnType<typeof sheetPaint>
