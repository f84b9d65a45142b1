import { createContext, useContext } from 'react'
import type { Theme } from '../theme/themeObject'
import { useResolvedTheme } from '../theme/useResolvedTheme'

/** Gives the chips below it the colours of a theme. */
export const ChipThemeProvider = createContext<Theme | null>(null)

/** Gives unfilled chips a ground, for instance over a map. */
export const ChipOutlinedFillProvider = createContext<string | null>(null)

export function useChipTheme(): Theme {
  const resolved = useResolvedTheme()
  return useContext(ChipThemeProvider) ?? resolved
}

export function useChipOutlinedFill(): string | null {
  return useContext(ChipOutlinedFillProvider)
}
