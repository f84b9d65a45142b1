import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { replacePage } from '@fendles/app/base/frame/navigation/openPage'
import { PageTitle } from '@fendles/app/base/frame/PageTitle'
import { closeNoteBoxIfOpen, getQuickAddBox } from '@fendles/app/parts/capture/quickAddBox'
import { Ground } from '@fendles/design/Ground'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { ComposerHost } from './composerHost'
import type { ComposerView } from './composerViews'
import { NewNotePage } from './NewNotePage'
import { showLinkAlreadySaved } from './showLinkAlreadySaved'
import { useNoteComposer } from './useNoteComposer'

const host: ComposerHost = {
  kind: 'route',
  gone() {},
  leave: () => leaveScreen('/'),
  handOver: (noteId) => replacePage(`/note/${noteId}`),
  showLinkAlreadySaved,
}

type Props = {
  /** Fills the draft before it is shown. Resolves to false if no note needs to be written after all. */
  prepare?(): Promise<boolean>
  /** Called when the person can start writing. */
  onOpen?(composer: ComposerView): void
}

/** A new note on its own screen, opened by `openNewNote`, by links and by content shared from other apps. */
export function CaptureScreen({ prepare, onOpen }: Props) {
  // Only one composer may be open, because all of them write to the same draft.
  const [isReady, setReady] = useState(() => !prepare && getQuickAddBox() === null)
  const makeReady = useEffectEvent(async () => {
    await closeNoteBoxIfOpen()
    if (!prepare || (await prepare())) setReady(true)
  })
  useEffect(() => {
    if (!isReady) void makeReady()
  }, [isReady])

  const composer = useNoteComposer(host, { paused: !isReady })
  const isOpen = composer.editor.text !== null
  const tellOpen = useEffectEvent(() => onOpen?.(composer))
  useEffect(() => {
    if (isOpen) tellOpen()
  }, [isOpen])
  return (
    <View style={styles.screen}>
      <Ground />
      <PageTitle title="New note" />
      <NewNotePage composer={composer} />
    </View>
  )
}

const styles = StyleSheet.create({ screen: { flex: 1 } })
