import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useRead } from '@fendles/app/base/library/useRead'
import { noteMeta } from '@fendles/app/parts/notes/list/noteMeta'
import { NoteRow } from '@fendles/app/parts/notes/NoteRow'
import { firstNoteRowsRead } from '@fendles/client/reads/noteLists'
import { AppText } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'

const MAX_NOTES = 6

/** `HomeFendles` shows these notes only while no fendle contains anything. */
export function UnfiledNotes({ now }: { now: Date }) {
  const { tertiary } = useTheme().color
  const zone = useActiveTimezone()
  const { data: notes } = useRead(firstNoteRowsRead({ kind: 'unfiled' }, MAX_NOTES))
  if (notes.length === 0) return null
  return (
    <>
      <AppText color={tertiary} style={textStyles.countEyebrow}>
        NOT ON A FENDLE YET
      </AppText>
      <Card padding={0} testID="loose-notes">
        <View style={styles.cut}>
          <View style={styles.rows}>
            {notes.map((note) => (
              <NoteRow
                key={note.id}
                id={note.id}
                note={note}
                meta={noteMeta(note, 'added', { now, zone })}
              />
            ))}
          </View>
        </View>
      </Card>
    </>
  )
}

const styles = StyleSheet.create({
  // Hides the separator below the last row.
  cut: { overflow: 'hidden', borderRadius: radius.lg },
  rows: { marginBottom: -1 },
})
