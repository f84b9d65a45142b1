import { useLocalSearchParams } from 'expo-router'
import { TabQuerySubscription } from '../../../frame/tabs/TabQuerySubscription'
import { NotesNamingScreen } from '../../../search/NotesNamingScreen'

export default function NotesNamingRoute() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return (
    <TabQuerySubscription>
      <NotesNamingScreen key={id} thingId={id} />
    </TabQuerySubscription>
  )
}
