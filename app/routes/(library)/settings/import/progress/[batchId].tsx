import { Stack, useLocalSearchParams } from 'expo-router'
import { ImportProgressScreen } from '../../../../../features/import/ImportProgressScreen'

export default function ImportProgressRoute() {
  const { batchId } = useLocalSearchParams<{ batchId: string }>()
  return (
    <>
      <Stack.Screen options={{ gestureEnabled: false }} />
      <ImportProgressScreen key={batchId} batchId={batchId} />
    </>
  )
}
