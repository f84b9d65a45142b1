import type { FendleId } from '@fendles/core/ids/recordId'
import { HeaderControl } from '@fendles/design'
import { MoreIcon } from '@fendles/design/glyphs/icons'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { useBeginSelection } from '@fendles/design/selection/useBeginSelection'
import { openNewNote } from '../../../base/frame/navigation/openNewNote'

/** What can be done with the fendle and with what is on its page. */
export function FendleMenu({ fendleId, onEdit }: { fendleId: FendleId; onEdit(): void }) {
  const select = useBeginSelection()
  const actions = [
    { label: 'New note', run: () => openNewNote({ fendleId }) },
    { label: 'Edit fendle', run: onEdit },
    ...(select ? [{ label: 'Select items', run: select }] : []),
  ]
  return (
    <HeaderControl
      glyph={MoreIcon}
      label="More fendle actions"
      onPress={() => showActionMenu(actions)}
      testID="fendle-menu"
    />
  )
}
