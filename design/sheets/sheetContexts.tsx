import { createContext, type ReactNode, useContext } from 'react'

const SheetHosted = createContext(false)

/** Whether the sheet around a component is open; outside any sheet it counts as open. */
export const SheetOpenContext = createContext(true)

export function SheetHostProvider({ children }: { children: ReactNode }) {
  return <SheetHosted value={true}>{children}</SheetHosted>
}

export function useSheetHosted(): boolean {
  return useContext(SheetHosted)
}

export function useSheetOpen(): boolean {
  return useContext(SheetOpenContext)
}
