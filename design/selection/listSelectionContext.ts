import { createContext, type ReactNode, useContext } from 'react'
import type { Selection } from './useSelectionMode'

/** A row that can be picked. `kind` tells the rows of a mixed list apart. */
export type SelectableRecord = { id: string; kind?: string }

type ListSelectionState = {
  selection: Selection
  rows: ReadonlyMap<string, SelectableRecord>
}

// Three contexts, so that a list that is only browsed doesn't draw its rows anew with every change.
export const ListSelecting = createContext(false)
export const ListSelectionEntry = createContext<SelectionEntry | null>(null)

type SelectionEntry = Pick<Selection, 'beginWith'> & {
  /** A list may show rows that can't be picked. */
  canBeginWith(id: string): boolean
}
export const ListSelectionContext = createContext<ListSelectionState | null>(null)

/** The bar of a list whose rows are being picked. */
export const ListActions = createContext<ReactNode>(null)

/** Whether the surrounding list is in selection mode; its rows then switch off their own gestures. */
export function useListSelecting(): boolean {
  return useContext(ListSelecting)
}

/** Starts selection mode with one row picked, for a row's own menu; null outside a selectable list. */
export function useListSelectionEntry(): Selection['beginWith'] | null {
  return useContext(ListSelectionEntry)?.beginWith ?? null
}
