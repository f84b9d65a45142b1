import { type FendleTreeRow, fendleTreeRead } from '@fendles/client/reads/fendles/fendleTree'
import { allNoteFendleIdsRead } from '@fendles/client/reads/fendles/filings'
import { pinnedNotesRead } from '@fendles/client/reads/fendles/pins'
import { type RecentNote, recentNotesRead } from '@fendles/client/reads/notes/recentNotes'
import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { setNoteFendles } from '@fendles/client/writes/notes/setNoteFendles'
import { setNotePinned } from '@fendles/client/writes/notes/setNotePinned'
import { undoFendleMove } from '@fendles/client/writes/notes/undoFendleMove'
import type { Write } from '@fendles/client/writes/runWrite'
import type { FendleId } from '@fendles/core/ids/recordId'
import { at } from '@fendles/core/values/at'
import { Button, ListGroup, Row } from '@fendles/design'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { showMessage } from '../base/frame/appMessage'
import { FrameScroll } from '../base/frame/chrome/FrameScroll'
import { ScreenFrame } from '../base/frame/ScreenFrame'
import { useClient } from '../base/library/useClient'
import { useRead } from '../base/library/useRead'
import { Field } from '../features/sign-in/Field'

const NOTES_SHOWN = 200

/** Changes the signed-in person's library with the app's normal writes, for testing sync between devices. */
export function WritesPage() {
  const write = useWrite()
  const [text, setText] = useState('')
  const { data: notes } = useRead(recentNotesRead(NOTES_SHOWN))
  const make = async () => {
    setText('')
    await write(makeNote, { content: text })
  }
  return (
    <ScreenFrame title="Writes" back="/dev/gallery">
      <FrameScroll>
        <Field label="Words" value={text} onChangeText={setText} onSubmitEditing={make} />
        <Button kind="secondary" label="Make note" onPress={make} />
        <ListGroup>
          {notes.map((note) => (
            <NoteRow key={note.id} note={note} />
          ))}
        </ListGroup>
      </FrameScroll>
    </ScreenFrame>
  )
}

function NoteRow({ note: { id: noteId, content } }: { note: RecentNote }) {
  const write = useWrite()
  const { data: fendles } = useRead(fendleTreeRead())
  const { data: filings } = useRead(allNoteFendleIdsRead())
  const { data: pinned } = useRead(pinnedNotesRead())
  const isPinned = pinned.some(({ id }) => id === noteId)
  const fendleIds = filings.filter((filing) => filing.noteId === noteId).map((f) => f.fendleId)
  const names = fendles.filter(({ id }) => fendleIds.includes(id)).map(({ name }) => name)

  async function file() {
    const change = await write(setNoteFendles, {
      noteId,
      fendles: [fendleAfter(fendles, fendleIds)],
    })
    if (!change) return
    const undo = () => write(undoFendleMove, change.opId)
    showMessage({ kind: 'receipt', text: 'Moved', action: { label: 'Undo', onPress: undo } })
  }
  return (
    <Row
      testID="note"
      title={content}
      fact={[...names, ...(isPinned ? ['pinned'] : [])].join(', ')}
      trailingSlot={
        <View style={styles.verbs}>
          <Button
            kind="tertiary"
            label={isPinned ? 'Unpin' : 'Pin'}
            onPress={() => write(setNotePinned, { noteId, isPinned: !isPinned })}
          />
          <Button kind="tertiary" label="File" onPress={file} />
          <Button kind="tertiary" label="Delete" onPress={() => write(deleteNotes, [noteId])} />
        </View>
      }
    />
  )
}

/** The next fendle in the list, so that each press of "File" moves the note to another fendle. */
function fendleAfter(fendles: FendleTreeRow[], current: string[]): FendleId {
  const index = fendles.findIndex(({ id }) => id === current[0])
  return at(fendles, (index + 1) % fendles.length).id
}

function useWrite() {
  const client = useClient()
  return <Args extends unknown[], Result>(write: Write<Args, Result>, ...args: Args) =>
    client.write(write, ...args).catch((error: Error) => {
      showMessage({ kind: 'failure', text: error.message })
    })
}

const styles = StyleSheet.create({
  verbs: { flexDirection: 'row', gap: space.s1 },
})
