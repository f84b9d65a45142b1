import type { ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { TabQuerySubscription } from '../../../base/frame/tabs/TabQuerySubscription'
import { NotesNamingScreen } from '../../../features/search/NotesNamingScreen'

export default function NotesNamingRoute() {
  const { id } = useLocalSearchParams<{ id: ThingId }>()
  return (
    <TabQuerySubscription>
      <NotesNamingScreen key={id} thingId={id} />
    </TabQuerySubscription>
  )
}
