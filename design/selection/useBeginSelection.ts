import { useContext } from 'react'
import { Keyboard } from 'react-native'
import { ListSelectionContext } from './listSelectionContext'

/** Lets the person pick rows of the surrounding list. Null where there are none, or while they do. */
export function useBeginSelection(): (() => void) | null {
  const list = useContext(ListSelectionContext)
  if (list === null || list.selection.active || list.rows.size === 0) return null
  return () => {
    Keyboard.dismiss()
    list.selection.begin()
  }
}
