import { createContext, type ReactNode, useContext } from 'react'
import type { GroundTarget } from '../grounds'
import type { ThemeMode } from '../palettes'
import { useAppearance } from './AppearanceProvider'
import { type Theme, themeFor } from './theme'

const NearestTheme = createContext<Theme | null>(null)

export function useTheme(): Theme {
  const { theme } = useAppearance()
  return useContext(NearestTheme) ?? theme
}

/** Gives a part of the screen its own theme. Missing props follow the person's settings. */
export function ThemeProvider(props: {
  mode?: ThemeMode
  groundTarget?: GroundTarget
  children: ReactNode
}) {
  const { mode, ground } = useAppearance()
  const theme = themeFor(props.mode ?? mode, props.groundTarget ?? ground)
  return <NearestTheme value={theme}>{props.children}</NearestTheme>
}

/** Passes a theme on to content that is rendered outside of its original screen, such as a sheet. */
export function InheritedTheme({ theme, children }: { theme: Theme; children: ReactNode }) {
  return <NearestTheme value={theme}>{children}</NearestTheme>
}
