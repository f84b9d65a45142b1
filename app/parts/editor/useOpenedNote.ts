import type { OpenNoteText } from '@fendles/client/note-text/noteTexts'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { useClient } from '../../base/library/useClient'
import { presenceOf } from '../sharing/presenceOf'
import { usePhoneEditorHost } from './host/PhoneEditorProvider'

export type OpenedNote = ReturnType<typeof useOpenedNote>

export function useOpenedNote(noteId: NoteId) {
  const client = useClient()
  const host = usePhoneEditorHost()
  const [{ text, presence }, setOpened] = useState(NOT_OPENED)
  useEffect(() => {
    const opened = client.openNoteText(noteId)
    setOpened({ text: opened, presence: presenceOf(opened.awareness) })
    return () => host.afterLeaving(() => opened.close())
  }, [client, host, noteId])
  const snapshot = useSyncExternalStore(
    text?.subscribe ?? neverChanges,
    () => text?.getSnapshot() ?? null,
  )
  return {
    text,
    snapshot,
    /** Null until the text is loaded. May later be replaced by another `Y.Doc`. */
    document: snapshot?.phase === 'ready' ? (text?.doc ?? null) : null,
    /** Who else has the note open. */
    presence,
  }
}

const NOT_OPENED = { text: null as OpenNoteText | null, presence: presenceOf(null) }
const neverChanges = () => () => {}
