import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { replacePage } from '@fendles/app/base/frame/navigation/openPage'
import { leaveNoteBoxIfOpen, newBoxNow } from '@fendles/app/parts/capture/quickAddBox'
import { Ground } from '@fendles/design/Ground'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { ComposerHost } from './composerHost'
import type { ComposerView } from './composerViews'
import { NotePage } from './NotePage'
import { tellKnownLink } from './tellKnownLink'
import { useNoteComposer } from './useNoteComposer'

const host: ComposerHost = {
  kind: 'route',
  gone() {},
  leave: () => leaveScreen('/'),
  handOver: (noteId) => replacePage(`/note/${noteId}`),
  tellKnownLink,
}

type Props = {
  /** Gives the draft what the note is to begin with. False: there is no note to write after all. */
  prepare?(): Promise<boolean>
  /** The person can write now. */
  onOpen?(composer: ComposerView): void
}

/** A new note on a page of its own, for links and other apps. */
export function CaptureScreen({ prepare, onOpen }: Props) {
  // Two composers would write in the same draft.
  const [isFree, setFree] = useState(() => !prepare && newBoxNow() === null)
  const makeReady = useEffectEvent(async () => {
    await leaveNoteBoxIfOpen()
    if (!prepare || (await prepare())) setFree(true)
  })
  useEffect(() => {
    if (!isFree) void makeReady()
  }, [isFree])

  const composer = useNoteComposer(host, { held: !isFree })
  const isOpen = composer.editor.text !== null
  const tellOpen = useEffectEvent(() => onOpen?.(composer))
  useEffect(() => {
    if (isOpen) tellOpen()
  }, [isOpen])
  return (
    <View style={styles.screen}>
      <Ground />
      <NotePage composer={composer} />
    </View>
  )
}

const styles = StyleSheet.create({ screen: { flex: 1 } })
