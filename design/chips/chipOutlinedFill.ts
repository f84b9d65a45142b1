import { createContext, useContext } from 'react'

/** Gives unfilled chips a ground, for instance over a map. */
export const ChipOutlinedFillProvider = createContext<string | null>(null)

export function useChipOutlinedFill(): string | null {
  return useContext(ChipOutlinedFillProvider)
}
