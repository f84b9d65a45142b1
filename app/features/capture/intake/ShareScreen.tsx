import { useClient } from '@fendles/app/base/library/useClient'
import { incomingShares } from '@fendles/app/base/platform/share-sheet/incomingShare'
import { isPicking } from '@fendles/app/parts/files/askForFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { useEffect, useRef } from 'react'
import { AppState } from 'react-native'
import { CaptureScreen } from '../composer/CaptureScreen'
import type { ComposerView } from '../composer/composerViews'
import { openShared, showShareNotRead } from './openShared'

/** Opens a new note with the content that was shared from another app. */
export function ShareScreen() {
  const client = useClient()
  const { id = '' } = useLocalSearchParams<{ id?: string }>()
  const composer = useRef<ComposerView>(null)

  // Save the note when the person returns to the other app, because most people expect that.
  useEffect(() => {
    const leaving = AppState.addEventListener('change', (state) => {
      // Android also reports "background" while the app shows the file picker or asks for the microphone.
      const isBusy = isPicking() || composer.current?.voice.recorder.getSnapshot()
      if (state === 'background' && !isBusy) composer.current?.dispatch({ type: 'back' })
    })
    return () => leaving.remove()
  }, [])

  return (
    <CaptureScreen
      key={id}
      prepare={() => openIncoming(client, id).catch(showShareNotRead)}
      onOpen={(opened) => {
        composer.current = opened
        // Copying a long video takes a while, and the person may have left the app in the meantime.
        if (AppState.currentState === 'background') opened.dispatch({ type: 'back' })
      }}
    />
  )
}

async function openIncoming(client: LibraryClient, id: string): Promise<NoteId | null> {
  // On a slow phone, people share the next thing before the last one has opened. Each share saves the one before it.
  for (const earlier of await incomingShares.waiting()) {
    if (earlier !== id) await takeIn(client, earlier).catch(showShareNotRead)
  }
  return takeIn(client, id)
}

async function takeIn(client: LibraryClient, id: string): Promise<NoteId | null> {
  const share = await incomingShares.read(id)
  // The content was already added to the draft, so the draft is opened.
  if (!share) return null
  const savedAs = await openShared(client, share)
  await incomingShares.remove(id)
  return savedAs
}
