import { useContext } from 'react'
import { Keyboard } from 'react-native'
import { ListSelectionContext } from './listSelectionContext'

/** Null if the surrounding list is empty or already in selection mode. */
export function useBeginSelection(): (() => void) | null {
  const list = useContext(ListSelectionContext)
  if (list === null || list.selection.active || list.rows.size === 0) return null
  return () => {
    Keyboard.dismiss()
    list.selection.begin()
  }
}
