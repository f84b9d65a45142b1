import { ApiError } from '@fendles/app/base/api/ApiError'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { useIsMounted } from '@fendles/app/base/frame/useIsMounted'
import { useClient } from '@fendles/app/base/library/useClient'
import { network } from '@fendles/app/base/platform/network'
import type { NoteEditorHandle } from '@fendles/app/parts/editor/NoteOnPage'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteId } from '@fendles/core/ids/recordId'
import { type RefObject, useRef, useState } from 'react'
import type * as Y from 'yjs'
import { z } from 'zod'
import { duplicateSavedNote, forgetDuplicate } from '../actions/duplicateSavedNote'

type OpenNote = { editor: RefObject<NoteEditorHandle | null>; document: Y.Doc | null }

export function useCopyIntoMyNotes(noteId: NoteId, { editor, document }: OpenNote) {
  const client = useClient()
  const [busy, setBusy] = useState<string | null>(null)
  const isRunning = useRef(false)
  const isMounted = useIsMounted()

  async function run(): Promise<void> {
    if (!network.isOnline()) throw new NotCopiedError(NEEDS_CONNECTION)
    if (!document) throw new NotCopiedError(FAILED)
    await editor.current?.finish()
    const title = document.getText('title').toString() || null
    const content = document.getText('body').toString()
    const { id, isHere } = await duplicateSavedNote(client, noteId, { title, content })
    if (!isHere) showMessage({ kind: 'receipt', text: SAVED_NOT_OPENED })
    else if (isMounted.current) openNote(id)
    else {
      const action = { label: 'Open copy', onPress: () => openNote(id) }
      showMessage({ kind: 'receipt', text: 'Your copy is ready.', action })
    }
  }

  async function copy(): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    setBusy('Copying note…')
    try {
      await run()
    } catch (error) {
      showMessage({ kind: 'failure', text: await whyNotCopied(client, noteId, error) })
    }
    isRunning.current = false
    setBusy(null)
  }

  return {
    /** Shown on the page while the note is being copied. */
    busy,
    copy: () => void copy(),
  }
}

class NotCopiedError extends Error {
  override name = 'NotCopiedError'
}

async function whyNotCopied(
  client: LibraryClient,
  noteId: NoteId,
  error: unknown,
): Promise<string> {
  if (error instanceof NotCopiedError) return error.message
  if (!(error instanceof ApiError)) return FAILED
  if (error.kind === 'network') return NEEDS_CONNECTION
  const lacksFile = refusal.safeParse(error.body).data?.code === 'file_not_copied'
  if (error.status !== 404 && !lacksFile) return FAILED
  // Forget the refused request, so that the next try starts a new copy.
  await forgetDuplicate(client, noteId)
  return lacksFile
    ? 'An original file could not be copied. Try again.'
    : 'This note is no longer shared with you, so it can’t be copied.'
}

const refusal = z.object({ code: z.string() })

const NEEDS_CONNECTION = 'Copying needs a connection.'
const FAILED = 'The note could not be copied. Try again.'
const SAVED_NOT_OPENED =
  'Your copy is saved. It will appear in your notes when this phone finishes downloading.'
