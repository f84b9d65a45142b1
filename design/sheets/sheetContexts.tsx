import { createContext, type ReactNode, useContext } from 'react'

const SheetTitleId = createContext<string | undefined>(undefined)

/** Whether the sheet around a component is open; outside any sheet it counts as open. */
export const SheetOpenContext = createContext(true)

/**
 * For the `onContentSizeChange` of what scrolls in a sheet: the library takes the height of that
 * content for the sheet's own, and would push the buttons below it out of the window.
 */
export const KeepSheetHeight = createContext<() => void>(() => {})

/** Marks what is inside a sheet. The element with `titleId` gives the sheet its name. */
export function SheetHostProvider(props: { titleId: string; children: ReactNode }) {
  return <SheetTitleId value={props.titleId}>{props.children}</SheetTitleId>
}

/** The id for the element that names the surrounding sheet to screen readers. */
export function useSheetTitleId(): string | undefined {
  return useContext(SheetTitleId)
}

export function useSheetOpen(): boolean {
  return useContext(SheetOpenContext)
}
