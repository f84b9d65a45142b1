import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { TabQuerySubscription } from '../../../base/frame/tabs/TabQuerySubscription'
import { MapScreen } from '../../../features/places/map/MapScreen'

type Params = { place?: ThingId; fendle?: FendleId; as?: string }

export default function PlacesRoute() {
  const { place = null, fendle = null, as } = useLocalSearchParams<Params>()
  return (
    <TabQuerySubscription>
      <MapScreen
        key={`${place} ${fendle}`}
        back="/"
        placeId={place}
        fendleId={fendle}
        face={as === 'list' ? 'list' : 'map'}
      />
    </TabQuerySubscription>
  )
}
