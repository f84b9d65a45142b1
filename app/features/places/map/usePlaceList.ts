import { useMoment } from '@fendles/app/base/dates/useMoment'
import { asOneRead } from '@fendles/app/base/library/asOneRead'
import { useRead } from '@fendles/app/base/library/useRead'
import { lastPosition } from '@fendles/app/base/platform/position'
import { useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import type { ListFilters } from '@fendles/app/parts/lists/listTable'
import { type List, useList } from '@fendles/app/parts/lists/useList'
import { useListView } from '@fendles/app/parts/lists/useListView'
import { unpackRows } from '@fendles/client/reads/packedRead'
import { mappedNotes, mappedNotesRead, mappedPlacesRead } from '@fendles/client/reads/placesOnMap'
import { useSyncExternalStore } from 'react'
import { type MapEntry, type MapFace, mapEntries, withDistances } from './mapEntry'
import { FENDLE, placesTable } from './placesTable'

/**
 * All places and located notes as the person wants to see them. The tab remembers what narrows it; a map
 * that was opened from elsewhere is `narrowedTo` something until one leaves it.
 */
export function usePlaceList(face: MapFace, narrowedTo: ListFilters | null): List<MapEntry> {
  const position = useSyncExternalStore(lastPosition.subscribe, lastPosition.get)
  const table = placesTable(position !== null)
  const choices = useListView(table, narrowedTo)
  const { data: fendles, ...tree } = useFendleTree()
  const moment = useMoment()
  const places = useRead(mappedPlacesRead(), unpackRows)
  const notes = useRead(mappedNotesRead(), mappedNotes)
  const read = asOneRead(places, notes)
  // Without the tree, a filter by fendle looks like one of a deleted fendle, and would be left out.
  const isTreeUnread = fendles.byId.size === 0 && !tree.isFetched && !tree.isError
  const filtersByFendle = (choices.view.filters[FENDLE] ?? []).length > 0
  // The map waits for both, so that it goes through thousands of places only once.
  const isUnread = face === 'map' && !read.isFetched && !read.isError
  const entries = isUnread
    ? NOTHING_YET
    : withDistances(mapEntries(places.data, notes.data), position)
  const source = {
    data: face === 'map' ? entries : entries.filter(isInList),
    ...read,
    isBeginning: false,
    isBehind: isTreeUnread && filtersByFendle,
    canCount: true,
  }
  return useList(table, { source, choices, around: { fendles, ...moment } })
}

const NOTHING_YET: readonly MapEntry[] = []

/** Notes have lists of their own. This one has those that the map can't show. */
function isInList({ kind, at }: MapEntry): boolean {
  return kind === 'place' || at === null
}
