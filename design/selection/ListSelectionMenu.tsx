import { useContext } from 'react'
import { Keyboard } from 'react-native'
import { HeaderControl } from '../controls/HeaderControl'
import { MoreIcon } from '../glyphs/icons'
import { showChoiceMenu } from '../menus/showChoiceMenu'
import { ListSelectionContext } from './listSelectionContext'
import type { Selection } from './useSelectionMode'

/** The button of a selectable list that offers to pick several rows. */
export function ListSelectionMenu() {
  const list = useContext(ListSelectionContext)
  if (list === null || list.selection.active || list.rows.size === 0) return null

  const { selection } = list
  return (
    <HeaderControl
      glyph={MoreIcon}
      label="More list actions"
      onPress={() => offerSelection(selection)}
      testID="list-selection-menu"
    />
  )
}

function offerSelection(selection: Selection) {
  showChoiceMenu({ options: ['Select items', 'Cancel'], cancelButtonIndex: 1 }, (chosen) => {
    if (chosen !== 0) return
    Keyboard.dismiss()
    selection.begin()
  })
}
