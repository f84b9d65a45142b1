import { createContext, type ReactNode, useContext } from 'react'
import type { Selection } from './useSelectionMode'

/** `kind` distinguishes rows in a mixed list. */
export type SelectableRecord = { id: string; kind?: string }

type ListSelectionState = {
  selection: Selection
  rows: ReadonlyMap<string, SelectableRecord>
}

export const ListSelecting = createContext(false)
export const ListSelectionEntry = createContext<SelectionEntry | null>(null)

type SelectionEntry = Pick<Selection, 'beginWith'> & {
  /** A list may contain rows that can't be selected. */
  canBeginWith(id: string): boolean
}

/** Rows read this only in selection mode, because they rerender whenever it changes. */
export const ListSelectionContext = createContext<ListSelectionState | null>(null)

/** The toolbar of a list in selection mode. */
export const ListActions = createContext<ReactNode>(null)

/** Rows disable their own gestures while this is true. */
export function useListSelecting(): boolean {
  return useContext(ListSelecting)
}

/** Starts selection mode with one selected row. Null outside of a selectable list. */
export function useListSelectionEntry(): Selection['beginWith'] | null {
  return useContext(ListSelectionEntry)?.beginWith ?? null
}
