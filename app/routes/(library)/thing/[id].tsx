import type { ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { ThingScreen } from '../../../features/things/page/ThingScreen'
import { thingPages } from '../../../root/thingPages'

export default function ThingRoute() {
  const { id } = useLocalSearchParams<{ id: ThingId }>()
  return <ThingScreen key={id} thingId={id} pages={thingPages} />
}
