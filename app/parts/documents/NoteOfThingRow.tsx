import type { NoteOfThing } from '@fendles/client/reads/notesOfThing'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import { fendlePigment } from '../fendles/fendlePigment'
import { useFendleTree } from '../fendles/fendleReads'
import { NoteRow } from '../notes/NoteRow'

/** The left edge is coloured if the Librarian linked the thing to this note. */
export function NoteOfThingRow({ note, meta }: { note: NoteOfThing; meta: string }) {
  const theme = useTheme()
  const { data: tree } = useFendleTree()
  const { noteId, fendleId, linkedBy } = note
  const pigment = fendleId && linkedBy === 'llm' ? fendlePigment(tree, fendleId) : null
  return (
    <View>
      <NoteRow id={noteId} note={note} fendleId={fendleId} meta={meta} />
      {pigment && (
        <View style={[styles.mark, { backgroundColor: fendleMark(theme, pigment.fill) }]} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  mark: {
    position: 'absolute',
    left: 0,
    top: 0,
    bottom: 0,
    width: 3,
    opacity: 0.3,
    pointerEvents: 'none',
  },
})
