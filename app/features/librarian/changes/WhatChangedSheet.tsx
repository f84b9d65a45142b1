import { ApiError } from '@fendles/app/base/api/ApiError'
import { failureWording } from '@fendles/app/base/api/failureWording'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import { refreshLibrarian } from '@fendles/app/parts/librarian/librarianReads'
import { agentRunsApi } from '@fendles/app/parts/librarian/runs/agentRunsApi'
import { undoNoteMergeAfterAsking } from '@fendles/app/parts/notes/mergeNotes'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { failure } from '@fendles/core/wording/failure'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useState } from 'react'
import { ChangeList } from './ChangeList'
import type { ChangeEvent } from './changeDays'
import { useChanges } from './useChanges'

type Props = { visible: boolean; onClose(): void }

export function WhatChangedSheet({ visible, onClose }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <Changes onClose={onClose} />
    </AppSheet>
  )
}

function Changes({ onClose }: Pick<Props, 'onClose'>) {
  return <ChangeList {...useChanges()} {...useUndo()} onClose={onClose} />
}

function useUndo() {
  const client = useClient()
  const [reasons, setReasons] = useState<ReadonlyMap<string, string>>(new Map())

  async function undo(event: ChangeEvent): Promise<void> {
    const reason = await undoEvent(client, event)
    if (reason) setReasons((before) => new Map(before).set(event.id, reason))
    await refreshLibrarian()
  }
  return { undo, reasons }
}

/** Returns the reason if the change couldn't be undone completely. Shows other errors as a message. */
async function undoEvent(client: LibraryClient, { id, kind }: ChangeEvent): Promise<string | null> {
  try {
    if (kind === 'act') return (await agentRunsApi.undoAct(id)).message
    await undoNoteMergeAfterAsking(client, id)
  } catch (error) {
    const status = error instanceof ApiError ? error.status : null
    const text = failureWording(error, FAILED)
    if (status === 422) return text
    // 409 means that the change has already been undone.
    if (status !== 409) showMessage({ kind: 'failure', text })
  }
  return null
}

const FAILED = {
  offline: failure({ verb: 'undo', object: 'that', detail: 'it needs a connection' }),
  otherwise: failure({ verb: 'undo', object: 'that' }),
}
