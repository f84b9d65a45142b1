import { ImportProgressScreen } from '@fendles/app/features/import/ImportProgressScreen'
import { Stack, useLocalSearchParams } from 'expo-router'

export default function ImportProgressRoute() {
  const { batchId } = useLocalSearchParams<{ batchId: string }>()
  return (
    <>
      <Stack.Screen options={{ gestureEnabled: false }} />
      <ImportProgressScreen key={batchId} batchId={batchId} />
    </>
  )
}
