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
import { NoteWithAuthorRow } from './NoteWithAuthorRow'
import { useMemberNoteActions } from './useMemberNoteActions'
import type { MembersNotes } from './useMembersNotes'

type Props = {
  members: MembersNotes
  view: FendleView
  /** The person's own notes follow directly, so they need a heading. */
  isAboveNotes: boolean
}

/**
 * Notes that other people have put on the person's own fendle. They come first, because the person's own notes can be
 * so many that nobody would look below them.
 */
export function MembersNotesSection({ members, view, isAboveNotes }: Props) {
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
          <NoteWithAuthorRow
            key={note.id}
            note={note}
            actions={actionsOf(note)}
            last={view === 'blocks' && note === notes.at(-1)}
          />
        ))}
      </View>
      {total > notes.length && (
        <PlainPressable target="row" onPress={showMore} style={styles.all}>
          <AppText type="subhead">
            {isRestNext ? `All ${count(total, 'note')} from others` : 'More notes from others'}
          </AppText>
        </PlainPressable>
      )}
      {isAboveNotes && (
        <AppText type="headline" role="heading" aria-level={2} style={styles.ownLabel}>
          Your notes
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  label: { paddingBottom: space.s2 },
  ownLabel: { paddingTop: space.s5 },
  block: { borderRadius: radius.lg, paddingHorizontal: grid.margin },
  all: { ...focusRingSpace, minHeight: layout.rowDense, justifyContent: 'center' },
})
