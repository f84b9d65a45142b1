import type { OpenNoteText } from '@fendles/client/note-text/noteTexts'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { useClient } from '../../base/library/useClient'
import { usePhoneEditorHost } from './host/PhoneEditorProvider'

/** Keeps the words of a saved note open for as long as its editor needs them. */
export function useOpenedNote(noteId: NoteId) {
  const client = useClient()
  const host = usePhoneEditorHost()
  const [text, setText] = useState<OpenNoteText | null>(null)
  useEffect(() => {
    const opened = client.openNoteText(noteId)
    setText(opened)
    return () => host.afterLeaving(() => opened.close())
  }, [client, host, noteId])
  const snapshot = useSyncExternalStore(
    text?.subscribe ?? neverChanges,
    () => text?.getSnapshot() ?? null,
  )
  return { text, snapshot }
}

const neverChanges = () => () => {}
