import type { ListFilters } from '@fendles/app/parts/lists/listTable'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { ViewSwitcher } from '@fendles/design/controls/ViewSwitcher'
import type { Href } from 'expo-router'
import { useState } from 'react'
import { MapPage } from './MapPage'
import type { PlacesView } from './mapEntry'
import { PlacesPage } from './PlacesPage'
import { FENDLE } from './placesTable'
import { usePlaceList } from './usePlaceList'

type Props = {
  /** The page to return to. Undefined if the screen is opened from the bottom bar. Its filters are stored then. */
  back?: Href
  fendleId?: FendleId | null
  /** The place that the map shows in the middle when it opens. */
  placeId?: ThingId | null
  face?: PlacesView
}

/** All places, on a map or as a list. */
export function MapScreen({ back, fendleId = null, placeId = null, face: first = 'map' }: Props) {
  const [face, setFace] = useState(first)
  const ownFilters: ListFilters = fendleId ? { [FENDLE]: [fendleId] } : {}
  const list = usePlaceList(face, back === undefined ? null : ownFilters)
  const switcher = (
    <ViewSwitcher<PlacesView>
      segments={FACES}
      value={face}
      onSelect={setFace}
      accessibilityLabel="Show places as"
      testID="map-face"
    />
  )
  const shared = { back, list, switcher }
  return face === 'map' ? (
    <MapPage {...shared} placeId={placeId} onShowList={() => setFace('list')} />
  ) : (
    <PlacesPage {...shared} />
  )
}

const FACES: { value: PlacesView; label: string }[] = [
  { value: 'map', label: 'Map' },
  { value: 'list', label: 'List' },
]
