import { useLocalSearchParams } from 'expo-router'
import { ImportPreviewScreen } from '../../../../../features/import/ImportPreviewScreen'

export default function ImportPreviewRoute() {
  const { batchId } = useLocalSearchParams<{ batchId: string }>()
  return <ImportPreviewScreen key={batchId} batchId={batchId} />
}
