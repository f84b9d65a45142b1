import { importedNotesRead } from '@fendles/client/reads/notes/importedNotes'
import { ACTION } from '@fendles/core/wording/action'
import { useEffect, useState } from 'react'
import { returnToPage } from '../../base/frame/navigation/openPage'
import { openHome } from '../../base/frame/navigation/openTab'
import { refreshClient } from '../../base/library/refreshClient'
import { useClient, useStatus } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useWasEverTrue } from '../../base/library/useWasEverTrue'
import { WorkingView } from '../../base/library/WorkingView'
import { useAiConsent } from '../../base/person/aiConsent'
import { ImportResult } from './ImportResult'
import { ImportStep } from './ImportStep'
import { useImportBatch } from './importReads'
import {
  describeImportError,
  formatImportDoneMessage,
  PROGRESS_DONE_ACTION,
  PROGRESS_ERROR_FALLBACK,
  PROGRESS_FAILED_ACTION,
  PROGRESS_FAILED_MESSAGE,
  progressPhrase,
} from './importWording'

/** The import continues if the person leaves this page. */
export function ImportProgressScreen({ batchId }: { batchId: string }) {
  return (
    <ImportStep back={null}>
      <Progress batchId={batchId} />
    </ImportStep>
  )
}

function Progress({ batchId }: { batchId: string }) {
  const { data, error, refetch } = useImportBatch(batchId, ['completed', 'failed'])
  const isCompleted = data?.batch.status === 'completed'
  const { isDownloaded, isBeingFiled } = useImportedNotes(batchId, isCompleted)
  if (isCompleted && isDownloaded) {
    const text = formatImportDoneMessage({
      imported: data.batch.counts.imported,
      isOrganizing: isBeingFiled,
    })
    return (
      <ImportResult
        text={text}
        action={{ label: PROGRESS_DONE_ACTION, onPress: () => openHome() }}
      />
    )
  }
  if (data?.batch.status === 'failed') {
    return (
      <ImportResult
        text={PROGRESS_FAILED_MESSAGE}
        action={{ label: PROGRESS_FAILED_ACTION, onPress: () => returnToPage('/settings') }}
      />
    )
  }
  if (error) {
    return (
      <ImportResult
        text={describeImportError(error, PROGRESS_ERROR_FALLBACK)}
        action={{ label: ACTION.tryAgain, onPress: () => refetch() }}
      />
    )
  }
  return <WorkingView phrase={progressPhrase(data?.batch)} />
}

/** Before all notes are downloaded, a search doesn't find some of them, and Home may say that nothing is saved. */
function useImportedNotes(batchId: string, isCompleted: boolean) {
  const client = useClient()
  const { downloadProgress } = useStatus()
  const isAiOff = useAiConsent() === 'off'
  const [notes] = useRead(isCompleted ? importedNotesRead(batchId) : null).data
  const [isRefreshed, setRefreshed] = useState(false)
  useEffect(() => {
    if (isCompleted) void refreshClient(client).finally(() => setRefreshed(true))
  }, [client, isCompleted])
  // Later downloads, such as of the notes' fendles, don't count.
  const isDownloaded = useWasEverTrue(isRefreshed && downloadProgress === null)
  return { isDownloaded, isBeingFiled: !isAiOff && notes?.isBeingFiled === 1 }
}
