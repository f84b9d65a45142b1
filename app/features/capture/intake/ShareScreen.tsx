import { useClient } from '@fendles/app/base/library/useClient'
import { incomingShares } from '@fendles/app/base/platform/incomingShare'
import { isPicking } from '@fendles/app/parts/files/askForFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { useLocalSearchParams } from 'expo-router'
import { useEffect, useRef } from 'react'
import { AppState } from 'react-native'
import { CaptureScreen } from '../composer/CaptureScreen'
import type { ComposerView } from '../composer/composerViews'
import { openShared, tellNotRead } from './openShared'

/** A new note with what the share sheet of the phone or the browser handed over. */
export function ShareScreen() {
  const client = useClient()
  const { id = '' } = useLocalSearchParams<{ id?: string }>()
  const composer = useRef<ComposerView>(null)

  // Most people go straight back to where they shared from, and count on the note being saved.
  useEffect(() => {
    const leaving = AppState.addEventListener('change', (state) => {
      // Android also sends the app there while it asks for files, or to use the microphone.
      const isBusy = isPicking() || composer.current?.voice.recorder.getSnapshot()
      if (state === 'background' && !isBusy) composer.current?.dispatch({ type: 'back' })
    })
    return () => leaving.remove()
  }, [])

  return (
    <CaptureScreen
      key={id}
      prepare={() => openIncoming(client, id).catch(tellNotRead)}
      onOpen={(opened) => {
        composer.current = opened
        // Long films take a while to copy, and nobody waits for that.
        if (AppState.currentState === 'background') opened.dispatch({ type: 'back' })
      }}
    />
  )
}

async function openIncoming(client: LibraryClient, id: string): Promise<boolean> {
  const share = await incomingShares.read(id)
  // It was taken in when the page first opened.
  if (!share) return true
  const isNew = await openShared(client, share)
  await incomingShares.remove(id)
  return isNew
}
