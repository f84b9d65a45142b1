import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { useClient } from '@fendles/app/base/library/useClient'
import { Face } from '@fendles/app/parts/sharing/Face'
import type { SharedNoteRow } from '@fendles/client/reads/sharing/sharedNotes'
import { capturedToken } from '@fendles/core/dates/dayWording'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { firstNameOf } from '@fendles/core/sharing/sharingWording'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { spoken } from '@fendles/core/wording/spoken'
import { grid } from '@fendles/design/grid'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import { StyleSheet, View } from 'react-native'

type Props = {
  note: SharedNoteRow
  actions: HoldMenuAction[]
  last?: boolean
}

export function NoteWithAuthorRow({ note, actions, last }: Props) {
  const { id, ownerId, ownerName, editedAt } = note
  const { userId } = useClient()
  const zone = useActiveTimezone()
  const day = capturedToken(editedAt, useToday(zone), zone) ?? ''
  const title = displayTitleOf(note)
  const author = ownerId === userId ? 'you' : firstNameOf(ownerName)
  return (
    <View style={styles.line}>
      <HoldMenu label={title} actions={actions.length > 0 ? () => [actions] : null}>
        <DenseRow
          leading={<Face person={{ id: ownerId, name: ownerName }} size="sm" />}
          title={title}
          meta={startWithCapital(day)}
          accessibilityLabel={spoken([title, `by ${author}`, day])}
          last={last}
          onPress={() => openNote(id)}
          testID={`note-row-${id}`}
        />
      </HoldMenu>
    </View>
  )
}

// `DenseRow` has its own side margins, so this cancels the margins of the list around it.
const styles = StyleSheet.create({ line: { marginHorizontal: -grid.margin } })
