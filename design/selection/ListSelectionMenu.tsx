import { HeaderControl } from '../controls/HeaderControl'
import { MoreIcon } from '../glyphs/icons'
import { showActionMenu } from '../menus/showActionMenu'
import { useBeginSelection } from './useBeginSelection'

/** Comes and goes with the list's rows. Place it before a header's other controls, so that they don't move. */
export function ListSelectionMenu() {
  const begin = useBeginSelection()
  if (begin === null) return null
  return (
    <HeaderControl
      glyph={MoreIcon}
      label="More list actions"
      onPress={() => showActionMenu([{ label: 'Select items', run: begin }])}
      testID="list-selection-menu"
    />
  )
}
