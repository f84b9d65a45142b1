import { importedNoteBeingFiledRead } from '@fendles/client/reads/notes/importedNotes'
import type { ImportBatch } from '@fendles/core/wire/imports'
import { ACTION } from '@fendles/core/wording/action'
import { useEffect } from 'react'
import { returnToPage } from '../../base/frame/navigation/openPage'
import { openHome } from '../../base/frame/navigation/openTab'
import { refreshClient } from '../../base/library/refreshClient'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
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
  if (data?.batch.status === 'completed') return <Done batch={data.batch} />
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

function Done({ batch }: { batch: ImportBatch }) {
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const { data: notesBeingFiled } = useRead(isAiOff ? null : importedNoteBeingFiledRead(batch.id))
  useEffect(() => {
    void refreshClient(client)
  }, [client])
  const text = formatImportDoneMessage({
    imported: batch.counts.imported,
    isOrganizing: notesBeingFiled.length > 0,
  })
  return (
    <ImportResult text={text} action={{ label: PROGRESS_DONE_ACTION, onPress: () => openHome() }} />
  )
}
