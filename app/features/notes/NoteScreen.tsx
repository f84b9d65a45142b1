import { type NotePageRow, notePageRead } from '@fendles/client/reads/notePage'
import type { NoteId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { Ground } from '@fendles/design/Ground'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { NotRead } from '@fendles/design/lists/NotRead'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { NoteNavBar } from '../../parts/notes/NoteNavBar'
import { useFollowMerge } from './cards/related/useFollowMerge'
import { NotePage } from './NotePage'

type Props = {
  noteId: NoteId
  /** What was looked for when the note was found; it opens there. */
  find?: string
}

/** One note, written in like paper: there is nothing to save, and nothing moves as it opens. */
export function NoteScreen({ noteId, find }: Props) {
  const { data: notes, isFetched, isError, refetch } = useRead(notePageRead(noteId))
  // A note that is deleted while it is open stays in sight, and says so.
  const [lastSeen, setLastSeen] = useState<NotePageRow>()
  const note = notes[0] ?? lastSeen
  if (note !== lastSeen) setLastSeen(note)
  useFollowMerge(noteId)
  const client = useClient()
  useEffect(() => {
    // Some notes are read by the server only once somebody opens them.
    void client.noteOpened(noteId)
  }, [client, noteId])

  const isMissing = isFetched && !note
  if (!isError && !isMissing) return <NotePage noteId={noteId} note={note} find={find} />
  return (
    <View style={styles.page}>
      <Ground />
      <NoteNavBar onBack={() => leaveScreen('/')} />
      {isMissing ? (
        <EmptyState glyph={NotesKindIcon} headline="This note is no longer here" />
      ) : (
        <NotRead glyph={NotesKindIcon} object="that note" onRetry={refetch} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
