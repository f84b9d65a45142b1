import { ThingScreen } from '@fendles/app/features/things/page/ThingScreen'
import { thingPages } from '@fendles/app/root/thingPages'
import type { ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

export default function PlaceRoute() {
  const { id } = useLocalSearchParams<{ id: ThingId }>()
  return <ThingScreen key={id} thingId={id} pages={thingPages} />
}
