import { useContext } from 'react'
import { Keyboard, StyleSheet } from 'react-native'
import { MoreIcon } from '../glyphs/icons'
import { showChoiceMenu } from '../menus/showChoiceMenu'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { icon } from '../tokens'
import { ListSelectionContext } from './listSelectionContext'
import type { Selection } from './useSelectionMode'

/** The button of a selectable list that offers to pick several rows. */
export function ListSelectionMenu({ color }: { color?: string }) {
  const list = useContext(ListSelectionContext)
  const { ink } = useTheme().color
  if (list === null || list.selection.active || list.rows.size === 0) return null

  const { selection } = list
  return (
    <PlainPressable
      target="glyph"
      aria-label="More list actions"
      testID="list-selection-menu"
      onPress={() => offerSelection(selection)}
      style={styles.button}
    >
      <MoreIcon color={color ?? ink} size={icon.row} />
    </PlainPressable>
  )
}

function offerSelection(selection: Selection) {
  showChoiceMenu({ options: ['Select items', 'Cancel'], cancelButtonIndex: 1 }, (chosen) => {
    if (chosen !== 0) return
    Keyboard.dismiss()
    selection.begin()
  })
}

const styles = StyleSheet.create({
  button: { minWidth: 48, minHeight: 48, alignItems: 'center', justifyContent: 'center' },
})
