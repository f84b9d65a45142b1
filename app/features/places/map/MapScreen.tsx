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
  /** The page to return to. Undefined in the map's own tab, which stores its filters for the next visit. */
  back?: Href
  fendleId?: FendleId | null
  /** The place that the map shows in the middle when it opens. */
  placeId?: ThingId | null
  view?: PlacesView
}

export function MapScreen({
  back,
  fendleId = null,
  placeId = null,
  view: initialView = 'map',
}: Props) {
  const [view, setView] = useState(initialView)
  const initialFilters: ListFilters = fendleId ? { [FENDLE]: [fendleId] } : {}
  const list = usePlaceList(view, back === undefined ? null : initialFilters)
  const switcher = (
    <ViewSwitcher<PlacesView>
      segments={VIEWS}
      value={view}
      onSelect={setView}
      accessibilityLabel="Show places as"
      testID="map-face"
    />
  )
  const pageProps = { back, list, switcher }
  return view === 'map' ? (
    <MapPage {...pageProps} placeId={placeId} onShowList={() => setView('list')} />
  ) : (
    <PlacesPage {...pageProps} />
  )
}

const VIEWS: { value: PlacesView; label: string }[] = [
  { value: 'map', label: 'Map' },
  { value: 'list', label: 'List' },
]
