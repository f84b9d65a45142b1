import { createContext, useContext } from 'react'

/** Gives outlined chips a background colour, for instance on a map. */
export const ChipOutlinedFillContext = createContext<string | null>(null)

export function useChipOutlinedFill(): string | null {
  return useContext(ChipOutlinedFillContext)
}
