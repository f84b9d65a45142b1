import { TabQuerySubscription } from '@fendles/app/base/frame/tabs/TabQuerySubscription'
import { NotesNamingScreen } from '@fendles/app/features/search/NotesNamingScreen'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function NotesNamingRoute() {
  const { id } = useLocalSearchParams<{ id: ThingId }>()
  return (
    <TabQuerySubscription>
      <NotesNamingScreen key={id} thingId={id} />
    </TabQuerySubscription>
  )
}
