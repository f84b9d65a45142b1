import { Ground } from '@fendles/design/Ground'
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { leaveScreen } from '../../frame/navigation/leaveScreen'
import { leaveNoteBoxIfOpen, newBoxNow } from '../quick-add/quickAddBox'
import type { ComposerHost } from './composerHost'
import { NotePage } from './NotePage'
import { useNoteComposer } from './useNoteComposer'

const host: ComposerHost = {
  kind: 'route',
  gone() {},
  leave: () => leaveScreen('/'),
  handOver: (noteId) => router.replace(`/note/${noteId}`),
}

/** A new note on a page of its own, for links and other apps. */
export function CaptureScreen() {
  // Two composers would write in the same draft.
  const [isFree, setFree] = useState(() => newBoxNow() === null)
  useEffect(() => {
    if (!isFree) void leaveNoteBoxIfOpen().then(() => setFree(true))
  }, [isFree])
  const composer = useNoteComposer(host, { held: !isFree })
  return (
    <View style={styles.screen}>
      <Ground />
      <NotePage composer={composer} />
    </View>
  )
}

const styles = StyleSheet.create({ screen: { flex: 1 } })
