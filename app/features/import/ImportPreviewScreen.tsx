import { ACTION } from '@fendles/core/wording/action'
import { Redirect } from 'expo-router'
import { WorkingView } from '../../base/library/WorkingView'
import { ImportResult } from './ImportResult'
import { ImportStep } from './ImportStep'
import { useImportBatch } from './importReads'
import { describeImportError, PREVIEW_LOAD_ERROR_FALLBACK, PREVIEW_LOADING } from './importWording'
import { StagedImport } from './StagedImport'

export function ImportPreviewScreen({ batchId }: { batchId: string }) {
  const { data, error, refetch } = useImportBatch(batchId, ['staged'])
  if (data?.batch.status === 'staged') return <StagedImport {...data} />
  if (data && data.batch.status !== 'parsing') {
    const params = { batchId }
    return <Redirect href={{ pathname: '/settings/import/progress/[batchId]', params }} />
  }
  return (
    <ImportStep back="/settings/import">
      {error ? (
        <ImportResult
          text={describeImportError(error, PREVIEW_LOAD_ERROR_FALLBACK)}
          action={{ label: ACTION.tryAgain, onPress: () => refetch() }}
        />
      ) : (
        <WorkingView phrase={PREVIEW_LOADING} />
      )}
    </ImportStep>
  )
}
