import { createContext, type ReactNode, useContext } from 'react'

const SheetTitleId = createContext<string | undefined>(undefined)

/** Whether the surrounding sheet is open. True outside of sheets. */
export const SheetOpenContext = createContext(true)

/**
 * Pass this to `onContentSizeChange` of scroll views in a sheet. `@gorhom/bottom-sheet` would otherwise make the whole
 * sheet as high as the scrolled content, and push the buttons out of view.
 */
export const KeepSheetHeight = createContext<() => void>(() => {})

export function SheetHostProvider(props: { titleId: string; children: ReactNode }) {
  return <SheetTitleId value={props.titleId}>{props.children}</SheetTitleId>
}

/** The id for the element that contains the title or label of the surrounding sheet. */
export function useSheetTitleId(): string | undefined {
  return useContext(SheetTitleId)
}

export function useSheetOpen(): boolean {
  return useContext(SheetOpenContext)
}
