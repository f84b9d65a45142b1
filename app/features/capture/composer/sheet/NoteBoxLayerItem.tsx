import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import {
  closeNoteBoxIfOpen,
  forgetClosedBox,
  registerNoteBoxClose,
} from '@fendles/app/parts/capture/quickAddBox'
import { useCloseBeforePage } from '@fendles/design/layers/closeBeforePage'
import { usePathname } from 'expo-router'
import { useEffect, useEffectEvent, useState } from 'react'
import { showLinkAlreadySaved } from '../showLinkAlreadySaved'
import { useNoteComposer } from '../useNoteComposer'
import { NoteComposerLayer } from './NoteComposerLayer'
import { useComposerSurface } from './useComposerSurface'

/** After `handOver`, the composer stays until the note's page is open, but no longer than this. */
const HAND_OVER_TIMEOUT_MS = 1500

/** The sheet for a new note, above the current screen. */
export function NoteBoxLayerItem({ boxKey }: { boxKey: number }) {
  const pathname = usePathname()
  const [openedOver] = useState(pathname)
  const [isHandedOver, setHandedOver] = useState(false)
  const gone = () => forgetClosedBox(boxKey)

  const surface = useComposerSurface({
    gone,
    showLinkAlreadySaved,
    handOver(noteId) {
      setHandedOver(true)
      openNote(noteId)
    },
    receiptAfterClose() {
      // On the home screen, the saved note appears in the list, so no message is needed.
      if (pathname !== '/') showMessage({ kind: 'receipt', text: 'Saved' })
    },
  })
  const composer = useNoteComposer(surface.host)

  const closeAndWait = useEffectEvent(composer.closeAndWait)
  useEffect(() => registerNoteBoxClose(() => closeAndWait()), [])

  useCloseBeforePage(true, () => void closeNoteBoxIfOpen())

  const isReplaced = isHandedOver && pathname !== openedOver
  const goNow = useEffectEvent(gone)
  useEffect(() => {
    if (!isHandedOver) return
    const timer = setTimeout(goNow, isReplaced ? 0 : HAND_OVER_TIMEOUT_MS)
    return () => clearTimeout(timer)
  }, [isHandedOver, isReplaced])

  return <NoteComposerLayer composer={composer} surface={surface} />
}
