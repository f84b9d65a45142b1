import type { FendleId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { TabQuerySubscription } from '../../../base/frame/tabs/TabQuerySubscription'
import { FilesScreen } from '../../../features/things/files/FilesScreen'

export default function FilesRoute() {
  const { fendle } = useLocalSearchParams<{ fendle?: FendleId }>()
  return (
    <TabQuerySubscription>
      <FilesScreen key={fendle} fendleId={fendle ?? null} />
    </TabQuerySubscription>
  )
}
