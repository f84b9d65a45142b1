import { openNewNote } from '@fendles/app/base/frame/navigation/openNewNote'
import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import { openShareWindow } from '@fendles/app/parts/sharing/openSharing'
import { useCanShareFendles } from '@fendles/app/parts/sharing/useSharing'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { HeaderControl } from '@fendles/design'
import { MoreIcon } from '@fendles/design/glyphs/icons'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { useBeginSelection } from '@fendles/design/selection/useBeginSelection'

type Props = { fendle: Fendle; onEdit(): void }

export function FendleMenu({ fendle: { id, name, parentId }, onEdit }: Props) {
  const select = useBeginSelection()
  const canShare = useCanShareFendles() && !isInboxFendle({ name, parentId })
  const actions = [
    { label: 'New note', run: () => openNewNote({ fendleId: id }) },
    { label: 'Edit fendle', run: onEdit },
    ...(canShare
      ? [{ label: 'Share…', run: () => openShareWindow({ target: { kind: 'fendle', id }, name }) }]
      : []),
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
