import { TabQuerySubscription } from '@fendles/app/base/frame/tabs/TabQuerySubscription'
import { NotesMentioningScreen } from '@fendles/app/features/search/NotesMentioningScreen'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function NotesNamingRoute() {
  const { id } = useLocalSearchParams<{ id: ThingId }>()
  return (
    <TabQuerySubscription>
      <NotesMentioningScreen key={id} thingId={id} />
    </TabQuerySubscription>
  )
}
