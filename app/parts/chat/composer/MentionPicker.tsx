import type { NoteToLink } from '@fendles/client/reads/notes/notesToLink'
import { CHAT_MAX_REFERENCED_ITEMS } from '@fendles/core/limits/limits'
import { spoken } from '@fendles/core/wording/spoken'
import { AppText } from '@fendles/design'
import { keepTextFocus } from '@fendles/design/keyboard/keepTextFocus'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useNotesToLink } from '../../editor/tools/useNotesToLink'

const MAX_NOTES = 6

type NotesToMention = { notes: readonly NoteToLink[]; atCap: boolean; status: string }

type Lookup = {
  /** The text after an "@". Null if the person isn't mentioning a note. */
  query: string | null
  /** Whether the question already mentions the maximum number of notes. */
  atCap: boolean
}

export function useNotesToMention({ query, atCap }: Lookup): NotesToMention {
  const isOff = query === null || atCap
  const { data = [], isFetching, isError } = useNotesToLink(query ?? '', { isOff })
  const notes = isOff ? [] : data.slice(0, MAX_NOTES)
  return { notes, atCap, status: statusLine({ atCap, isError, isFetching }) }
}

type Props = { mentioned: NotesToMention; onPick(note: NoteToLink): void }

/** The first note is highlighted, because Enter picks it in browsers. */
export function MentionPicker({ mentioned: { notes, atCap, status }, onPick }: Props) {
  const theme = useTheme()
  const { secondary, tertiary, well } = theme.color
  return (
    <View
      role="group"
      aria-label="Notes to ask about"
      {...keepTextFocus}
      style={[styles.card, cardSurface(theme), { backgroundColor: theme.card.opaque }]}
    >
      <AppText color={tertiary} style={[styles.head, textStyles.capitalEyebrow]}>
        {atCap ? 'Reference' : 'Reference a note'}
      </AppText>
      {notes.length === 0 && (
        <AppText type="footnote" color={secondary} aria-live="polite" style={styles.status}>
          {status}
        </AppText>
      )}
      <ScrollView keyboardShouldPersistTaps="handled" style={styles.notes}>
        {notes.map((note, index) => (
          <PlainPressable
            key={note.id}
            target="row"
            aria-label={spoken([`Ask about ${note.title}`, note.fendleName])}
            onPress={() => onPick(note)}
            style={[styles.note, index === 0 && { backgroundColor: well }]}
          >
            <AppText type="name" numberOfLines={1}>
              {note.title}
            </AppText>
            {note.fendleName && (
              <AppText type="footnote" color={secondary} numberOfLines={1}>
                {note.fendleName}
              </AppText>
            )}
          </PlainPressable>
        ))}
      </ScrollView>
    </View>
  )
}

type Search = { atCap: boolean; isError: boolean; isFetching: boolean }

function statusLine({ atCap, isError, isFetching }: Search): string {
  if (atCap) {
    return `You can point at ${CHAT_MAX_REFERENCED_ITEMS} notes at a time — remove one to add another.`
  }
  if (isError) return 'Couldn’t search your notes just now — try typing again.'
  return isFetching
    ? 'Searching your notes…'
    : 'Nothing matching — keep typing, or press space to cancel.'
}

const styles = StyleSheet.create({
  card: { paddingVertical: space.s2, borderRadius: radius.lg },
  head: { paddingHorizontal: layout.gutter, paddingVertical: space.s1 },
  status: { paddingHorizontal: layout.gutter, paddingBottom: space.s2 },
  // Leaves room for the keyboard below.
  notes: { maxHeight: 220 },
  note: {
    minHeight: 44,
    justifyContent: 'center',
    marginHorizontal: space.s2,
    paddingHorizontal: space.s2,
  },
})
