import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import { focusRingSpace } from '@fendles/design/motion/focusRingSpace'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { FendleView } from '../page/useFendleView'
import { useMemberNoteActions } from './useMemberNoteActions'
import type { MembersNotes } from './useMembersNotes'
import { WrittenNoteRow } from './WrittenNoteRow'

type Props = { members: MembersNotes; view: FendleView }

/**
 * Notes that other people have put on the person's own fendle. The first ones are shown above the person's own notes,
 * because that list is endless.
 */
export function MembersNotesSection({ members, view }: Props) {
  const { notes, total, isRestNext, showMore } = members
  const actionsOf = useMemberNoteActions()
  const theme = useTheme()
  if (notes.length === 0) return null
  return (
    <View testID="members-notes">
      <AppText type="headline" role="heading" aria-level={2} style={styles.label}>
        From others
      </AppText>
      <View style={view === 'blocks' && [styles.block, cardSurface(theme)]}>
        {notes.map((note) => (
          <WrittenNoteRow key={note.id} note={note} actions={() => actionsOf(note)} />
        ))}
      </View>
      {total > notes.length && (
        <PlainPressable target="row" onPress={showMore} style={styles.all}>
          <AppText type="subhead">
            {isRestNext ? `All ${count(total, 'note')} from others` : 'More notes from others'}
          </AppText>
        </PlainPressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  label: { paddingBottom: space.s2 },
  block: { borderRadius: radius.lg, paddingHorizontal: grid.margin },
  all: { ...focusRingSpace, minHeight: layout.rowDense, justifyContent: 'center' },
})
