import { createContext, type ReactNode, useContext } from 'react'
import type { GroundTarget } from '../grounds'
import type { ThemeMode } from '../palettes'
import { useAppearance } from './AppearanceProvider'
import { type Theme, themeFor } from './theme'

const NearestTheme = createContext<Theme | null>(null)

/** The colours and surfaces to draw with. */
export function useTheme(): Theme {
  const { theme } = useAppearance()
  return useContext(NearestTheme) ?? theme
}

/** Gives a part of the screen its own mode or ground; what it leaves open follows the person. */
export function ThemeProvider(props: {
  mode?: ThemeMode
  groundTarget?: GroundTarget
  children: ReactNode
}) {
  const { mode, ground } = useAppearance()
  const theme = themeFor(props.mode ?? mode, props.groundTarget ?? ground)
  return <NearestTheme value={theme}>{props.children}</NearestTheme>
}

/** Takes a theme along to what is drawn outside the part of the screen that it belongs to. */
export function CarriedTheme({ theme, children }: { theme: Theme; children: ReactNode }) {
  return <NearestTheme value={theme}>{children}</NearestTheme>
}
