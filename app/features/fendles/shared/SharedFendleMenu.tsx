import { openNewNote } from '@fendles/app/base/frame/navigation/openNewNote'
import { openPeople } from '@fendles/app/parts/sharing/openSharing'
import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import { HeaderControl } from '@fendles/design'
import { MoreIcon } from '@fendles/design/glyphs/icons'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'

/** Has no "Leave" action, because the sheet that "People" opens has one. */
export function SharedFendleMenu({ fendle: { id, name, role } }: { fendle: AnyFendle }) {
  const actions = [
    ...(role === 'editor' ? [{ label: 'New note', run: () => openNewNote({ fendleId: id }) }] : []),
    {
      label: 'People',
      run: () => openPeople({ target: { kind: 'fendle', id }, name }),
    },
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
