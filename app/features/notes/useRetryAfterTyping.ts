import { appLog } from '@fendles/app/base/frame/appLog'
import { useClient } from '@fendles/app/base/library/useClient'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { usePhoneEditorHost } from '@fendles/app/parts/editor/host/PhoneEditorProvider'
import { sendRefusedNote } from '@fendles/client/upload/refusedNotes'
import { refileNote } from '@fendles/client/writes/notes/refileNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useEffectEvent, useRef } from 'react'

/**
 * When the person leaves a note after typing, the server gets another chance: a note that it refused is sent again,
 * because the person may have corrected what was wrong, and one for which it found no fendle is filed again. Returns the
 * function to call when they type.
 */
export function useRetryAfterTyping(noteId: NoteId): () => void {
  const client = useClient()
  const host = usePhoneEditorHost()
  const isAiOff = useAiConsent() === 'off'
  const hasTyped = useRef(false)
  const retry = useEffectEvent(() => {
    if (!hasTyped.current) return
    // The closing page only starts to save its text after this effect. The timeout queues this behind that save.
    setTimeout(() => {
      host.afterLeaving(async () => {
        try {
          await client.write(sendRefusedNote, noteId)
          if (!isAiOff) await client.write(refileNote, noteId)
        } catch (error) {
          appLog.warn('note.sort_again', { cause: String(error) })
        }
      })
    })
  })
  useEffect(() => () => retry(), [])
  return () => {
    hasTyped.current = true
  }
}
