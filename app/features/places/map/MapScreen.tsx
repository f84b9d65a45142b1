import { useMoment } from '@fendles/app/base/dates/useMoment'
import { combineReads } from '@fendles/app/base/library/combineReads'
import { useRead } from '@fendles/app/base/library/useRead'
import { lastPosition } from '@fendles/app/base/platform/position/position'
import type { ListFilters } from '@fendles/app/parts/lists/listTable'
import { type List, useList } from '@fendles/app/parts/lists/useList'
import { useListView } from '@fendles/app/parts/lists/useListView'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { unpackRows } from '@fendles/client/reads/packedRead'
import {
  mappedNotes,
  mappedNotesRead,
  mappedPlacesRead,
} from '@fendles/client/reads/places/placesOnMap'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { ViewSwitcher } from '@fendles/design/controls/ViewSwitcher'
import type { Href } from 'expo-router'
import { useState, useSyncExternalStore } from 'react'
import { MapPage } from './MapPage'
import { type MapEntry, mapEntries, type PlacesView, withDistances } from './mapEntry'
import { PlacesPage } from './PlacesPage'
import { FENDLE, placesTable } from './placesTable'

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

/**
 * If the page was opened from the bottom bar, `narrowedTo` is null and the filters are stored. Otherwise the page
 * starts with the filters in `narrowedTo`, and changes to them aren't stored.
 */
function usePlaceList(view: PlacesView, narrowedTo: ListFilters | null): List<MapEntry> {
  const position = useSyncExternalStore(lastPosition.subscribe, lastPosition.get)
  const table = placesTable(position !== null)
  const choices = useListView(table, narrowedTo)
  const { data: fendles } = useEveryFendle()
  const moment = useMoment()
  const places = useRead(mappedPlacesRead(), unpackRows)
  const notes = useRead(mappedNotesRead(), mappedNotes)
  const read = combineReads(places, notes)
  // The map waits for both reads, so that thousands of places are only processed once.
  const isUnread = view === 'map' && !read.isFetched && !read.isError
  const entries = isUnread
    ? NOTHING_YET
    : withDistances(mapEntries(places.data, notes.data), position)
  const source = {
    data: view === 'map' ? entries : entries.filter(isInList),
    ...read,
    hasOnlyFirstRows: false,
    isBehind: false,
    canCount: true,
  }
  return useList(table, { source, choices, context: { fendles, ...moment } })
}

const NOTHING_YET: readonly MapEntry[] = []

/** The list contains all places, but notes only if the map can't show them. */
function isInList({ kind, at }: MapEntry): boolean {
  return kind === 'place' || at === null
}
