import { TabQuerySubscription } from '@fendles/app/base/frame/tabs/TabQuerySubscription'
import { FilesScreen } from '@fendles/app/features/things/files/FilesScreen'
import type { FendleId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function FilesRoute() {
  const { fendle } = useLocalSearchParams<{ fendle?: FendleId }>()
  return (
    <TabQuerySubscription>
      <FilesScreen key={fendle} fendleId={fendle ?? null} />
    </TabQuerySubscription>
  )
}
