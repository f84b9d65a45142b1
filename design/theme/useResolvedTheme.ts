import { useAppearance } from './AppearanceProvider'
import { type Theme, themes } from './themeObject'

/** The theme of the older screens. */
export function useResolvedTheme(): Theme {
  return themes[useAppearance().mode]
}
