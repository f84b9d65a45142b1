import { TabQuerySubscription } from '@fendles/app/base/frame/tabs/TabQuerySubscription'
import { MapScreen } from '@fendles/app/features/places/map/MapScreen'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'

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
        view={as === 'list' ? 'list' : 'map'}
      />
    </TabQuerySubscription>
  )
}
