import { appLog } from '@fendles/app/base/frame/appLog'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { openPeople } from '@fendles/app/parts/sharing/openSharing'
import { newReadersOfNoteRead } from '@fendles/client/reads/sharing/newReaders'
import {
  markNewReadersOfNoteSeen,
  rememberReadersOfText,
} from '@fendles/client/writes/sharing/rememberReaders'
import type { NoteId } from '@fendles/core/ids/recordId'
import { newReadersOfNoteWording } from '@fendles/core/sharing/accessWording'
import { UserIcon } from '@fendles/design/glyphs/icons'
import { type ReactNode, useRef } from 'react'
import { BarCapsule } from '../BarCapsule'

type NewReadersNews = {
  /** A message in the note's bar. Stays until the person presses it. */
  news: ReactNode
  /** Call this when the person types in the note. */
  onTyping(): void
}

/**
 * Tells the person who can read a note now, if somebody else has given more people access to it since they wrote in it.
 * Text written offline is sent anyway, so they should have the chance to delete it.
 */
export function useNewReadersNews(noteId: NoteId, getTitle: () => string): NewReadersNews {
  const client = useClient()
  const { data: readers } = useRead(newReadersOfNoteRead(noteId))
  const hasTyped = useRef(false)
  const logFailure = (error: unknown) =>
    appLog.warn('sharing.remember_readers', { cause: String(error) })

  function showPeople(): void {
    openPeople({ target: { kind: 'note', id: noteId }, name: getTitle() })
    client.write(markNewReadersOfNoteSeen, noteId).catch(logFailure)
  }
  return {
    news: readers.length > 0 && (
      <BarCapsule
        text={newReadersOfNoteWording(readers.map(({ name }) => name))}
        hint="Shows who can see this note"
        glyph={UserIcon}
        onPress={showPeople}
        testID="new-readers-capsule"
      />
    ),
    onTyping() {
      if (hasTyped.current) return
      hasTyped.current = true
      client.write(rememberReadersOfText, noteId).catch(logFailure)
    },
  }
}
