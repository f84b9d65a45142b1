import { createContext, type ReactNode, useContext } from 'react'
import type { GroundTarget } from '../grounds'
import type { ThemeMode } from '../palettes'
import { useAppearance } from './AppearanceProvider'
import { type DesignTheme, themeFor } from './designTheme'

const ForcedTheme = createContext<DesignTheme | null>(null)

/** The theme of the newer screens. */
export function useV2Theme(): DesignTheme {
  const { designTheme } = useAppearance()
  return useContext(ForcedTheme) ?? designTheme
}

/** Gives a part of the screen its own mode or ground; what it leaves open follows the person. */
export function V2ThemeProvider(props: {
  mode?: ThemeMode
  groundTarget?: GroundTarget
  children: ReactNode
}) {
  const { mode, ground } = useAppearance()
  const theme = themeFor(props.mode ?? mode, props.groundTarget ?? ground)
  return <ForcedTheme value={theme}>{props.children}</ForcedTheme>
}

/** Takes a theme along to what is drawn outside the part of the screen that it belongs to. */
export function CarriedTheme({ theme, children }: { theme: DesignTheme; children: ReactNode }) {
  return <ForcedTheme value={theme}>{children}</ForcedTheme>
}
