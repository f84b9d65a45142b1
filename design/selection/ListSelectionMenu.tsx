import { HeaderControl } from '../controls/HeaderControl'
import { MoreIcon } from '../glyphs/icons'
import { showChoiceMenu } from '../menus/showChoiceMenu'
import { useBeginSelection } from './useBeginSelection'

/** The button of a selectable list that offers to pick several rows. */
export function ListSelectionMenu() {
  const begin = useBeginSelection()
  if (begin === null) return null
  return (
    <HeaderControl
      glyph={MoreIcon}
      label="More list actions"
      onPress={() => offerSelection(begin)}
      testID="list-selection-menu"
    />
  )
}

function offerSelection(begin: () => void) {
  showChoiceMenu({ options: ['Select items', 'Cancel'], cancelButtonIndex: 1 }, (chosen) => {
    if (chosen === 0) begin()
  })
}
