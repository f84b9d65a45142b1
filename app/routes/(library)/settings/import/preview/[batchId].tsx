import { ImportPreviewScreen } from '@fendles/app/features/import/ImportPreviewScreen'
import { useLocalSearchParams } from 'expo-router'

export default function ImportPreviewRoute() {
  const { batchId } = useLocalSearchParams<{ batchId: string }>()
  return <ImportPreviewScreen key={batchId} batchId={batchId} />
}
