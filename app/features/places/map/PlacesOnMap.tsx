import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { useMaterial } from '@fendles/app/base/frame/chrome/useMaterial'
import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { isHeading } from '@fendles/app/parts/lists/arrangeRows'
import type { ListContext } from '@fendles/app/parts/lists/listTable'
import type { List } from '@fendles/app/parts/lists/useList'
import { CLOSEST_DELTA } from '@fendles/app/parts/places/map/closestDelta'
import { MapCanvas } from '@fendles/app/parts/places/map/MapCanvas'
import { MapErrorBoundary } from '@fendles/app/parts/places/map/MapMissing'
import type {
  MapCanvasProps,
  MapHandle,
  MapStart,
  MapView,
} from '@fendles/app/parts/places/map/mapCanvasProps'
import { regionAround, withSurroundings } from '@fendles/app/parts/places/map/surroundings'
import { useMapType } from '@fendles/app/parts/places/map/useMapType'
import {
  type Cluster,
  clusterCanSplit,
  regionThatSplitsCluster,
} from '@fendles/app/parts/places/pinClusters'
import { PlaceSearchSheet } from '@fendles/app/parts/places/search/PlaceSearchSheet'
import { type FendleId, idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { fitRegionFor } from '@fendles/core/places/fitPoints'
import {
  type Coordinates,
  computeHomeRegion,
  DEFAULT_MAP_REGION,
  isPointInRegion,
  isRegionSignificantlyDifferent,
  type MapRegion,
  recenterRegion,
  regionCenter,
} from '@fendles/core/places/mapRegion'
import { HeaderControl } from '@fendles/design'
import { LocateIcon } from '@fendles/design/glyphs/icons'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { entryColour } from './entryColour'
import { MapPanel, type PanelContent } from './MapPanel'
import { MapStyleControl } from './MapStyleControl'
import type { MapEntry } from './mapEntry'
import { OwnPositionMark } from './OwnPositionMark'
import { type EntryPin, PinsOnMap } from './PinsOnMap'
import { FENDLE } from './placesTable'
import { useMapViewport } from './useMapViewport'
import { LOCATE_BUSY_LABEL, LOCATE_LABEL, useOwnPosition } from './useOwnPosition'
import { usePanelOpen } from './usePanelOpen'
import { useSearchedPlace } from './useSearchedPlace'

type Props = {
  list: List<MapEntry>
  isTab: boolean
  placeId: ThingId | null
  isSearching: boolean
  onSearchEnd(): void
  onShowList(): void
}

export function PlacesOnMap({ list, isTab, placeId, onShowList, ...search }: Props) {
  const theme = useTheme()
  const { top } = useFrameInsets()
  const material = useMaterial(HEADER_FADE)
  const canvas = useRef<MapHandle>(null)
  const [mapView, setMapView] = useState<MapView | null>(null)
  const [chosenIds, setChosenIds] = useState<readonly string[]>(placeId ? [placeId] : [])
  const [panelHeight, setPanelHeight] = useState(0)
  const panel = usePanelOpen()
  const ownPosition = useOwnPosition()
  const { mapType, setMapType, offered } = useMapType()
  const { source, passing, view, context } = list
  const searched = useSearchedPlace(placeId, view.filters)

  const searchedPlace = source.data.find(({ id }) => id === searched.id)
  const entries =
    searchedPlace && !passing.includes(searchedPlace) ? [...passing, searchedPlace] : passing
  const chosen = entries.filter(({ id }) => chosenIds.includes(id))
  const pins = usePins(entries, context)
  const viewport = useMapViewport(isTab)
  const window = useWindowDimensions()
  const pickedFendles = (view.filters[FENDLE] ?? []).map((id) => idFrom<FendleId>(id))
  const hasPins = source.data.some(({ at }) => at !== null)
  const isReady = source.isFetched && !viewport.isLoading

  function findStart(): MapStart {
    if (isTab) return viewport.startAmong(pins)
    if (searchedPlace?.at) return { fit: regionAround(searchedPlace.at) }
    return { fit: withSurroundings(fitRegionFor(pins, window) ?? DEFAULT_MAP_REGION) }
  }

  function press(cluster: Cluster<EntryPin>): void {
    const next = mapView && regionThatSplitsCluster(cluster, mapView.size)
    const canSplit =
      next &&
      clusterCanSplit(cluster, mapView.size) &&
      isRegionSignificantlyDifferent(mapView.region, next)
    if (canSplit) canvas.current?.show(next)
    else setChosenIds(cluster.members.map(({ id }) => id))
  }

  function center(at: Coordinates): void {
    canvas.current?.show(recenterRegion(mapView?.region ?? null, at, CLOSEST_DELTA))
  }

  function pick({ id, at }: MapEntry): void {
    setChosenIds([id])
    if (at && mapView) center(at)
  }

  function showPlace(id: ThingId): void {
    search.onSearchEnd()
    searched.setId(id)
    const entry = source.data.find((one) => one.id === id)
    if (entry) pick(entry)
    else setChosenIds([id])
  }
  const centerOn = useEffectEvent(center)
  // Center the map on the searched place. If it was just saved, its position is only known once the places have been
  // read again.
  const { lat, lng } = searchedPlace?.at ?? {}
  useEffect(() => {
    if (lat !== undefined && lng !== undefined) centerOn({ lat, lng })
  }, [lat, lng])

  // If the filters leave no pins in view, move the map to the matching places.
  const showFiltered = useEffectEvent(() => {
    if (!mapView || pins.length === 0 || pins.some((pin) => isPointInRegion(mapView.region, pin)))
      return
    canvas.current?.show(withSurroundings(computeHomeRegion(pins)))
  })
  const filterKey = JSON.stringify(view.filters)
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the filters change
  useEffect(() => showFiltered(), [filterKey])

  async function locate(): Promise<void> {
    const position = await ownPosition.locate()
    if (position && mapView) center(position)
  }

  const content = panelContent({ list, chosen, region: mapView?.region ?? null })
  return (
    <View style={[styles.fill, { backgroundColor: theme.color.mapWater }]}>
      {/* Wait for the panel's height, so that the map can show its places above the panel. */}
      {isReady && panelHeight > 0 && (
        <MapErrorBoundary surface="MapCanvas">
          <StartingMap
            // Create the map again when the first pin is added, so that the map opens at that pin.
            key={String(hasPins)}
            ref={canvas}
            findStart={findStart}
            mapType={mapType}
            covered={{ top, bottom: panelHeight }}
            label="Map of your places"
            onSettle={(view) => {
              setMapView(view)
              viewport.remember(view.whole)
            }}
            onPress={() => setChosenIds([])}
          >
            {ownPosition.position && <OwnPositionMark at={ownPosition.position} />}
            {mapView && (
              <PinsOnMap
                pins={pins}
                region={mapView.region}
                size={mapView.size}
                chosenId={chosen.length === 1 ? (chosen[0]?.id ?? null) : null}
                onPress={press}
              />
            )}
          </StartingMap>
        </MapErrorBoundary>
      )}
      <View style={[styles.header, material, { height: top + HEADER_FADE }]} />
      <View style={[styles.controls, { top: top + space.s3 }]}>
        <HeaderControl
          glyph={LocateIcon}
          label={ownPosition.isBusy ? LOCATE_BUSY_LABEL : LOCATE_LABEL[ownPosition.permission]}
          busy={ownPosition.isBusy}
          onPress={locate}
          testID="map-locate"
        />
        <MapStyleControl offered={offered} chosen={mapType} onPick={setMapType} />
      </View>
      {!source.isFetched && !source.isError && (
        <View style={{ paddingTop: top }}>
          <PlaceholderOrTrouble>
            <View />
          </PlaceholderOrTrouble>
        </View>
      )}
      {content && panel.isKnown && (
        <MapPanel
          content={content}
          list={list}
          isOpen={panel.isOpen}
          onOpen={panel.setOpen}
          onHeight={setPanelHeight}
          colourOf={(entry) => {
            const colour = entryColour(entry, context)
            return colour && fendleMark(theme, colour)
          }}
          onPick={pick}
          onClose={() => setChosenIds([])}
          onShowList={onShowList}
          onLocate={
            ownPosition.position === null && ownPosition.permission === 'undetermined'
              ? locate
              : null
          }
        />
      )}
      <PlaceSearchSheet
        visible={search.isSearching}
        onClose={search.onSearchEnd}
        title="Search for a place"
        mapCentre={mapView && regionCenter(mapView.region)}
        // With several fendles, the person has to say where the place belongs.
        fendles={pickedFendles.length === 1 ? pickedFendles : []}
        onSaved={showPlace}
        onOpen={showPlace}
      />
    </View>
  )
}

const HEADER_FADE = 16

type StartingMapProps = Omit<MapCanvasProps, 'start'> & { findStart(): MapStart }

/** Computes the initial region only once, because that is slow with thousands of pins. */
function StartingMap({ findStart, ...map }: StartingMapProps) {
  const [start] = useState(findStart)
  return <MapCanvas {...map} start={start} />
}

/**
 * Without `useMemo`, thousands of pins would be created on every render, because the React Compiler skips hooks that
 * don't call another hook.
 */
function usePins(entries: readonly MapEntry[], context: ListContext): EntryPin[] {
  return useMemo(
    () =>
      entries.flatMap((entry) => {
        if (!entry.at) return []
        const colour = entryColour(entry, context)
        return [{ id: entry.id, ...entry.at, colour, entry }]
      }),
    [entries, context],
  )
}

type PanelState = {
  list: List<MapEntry>
  chosen: readonly MapEntry[]
  region: MapRegion | null
}

/** Null until the places have been read. */
function panelContent({ list, chosen, region }: PanelState): PanelContent | null {
  const { source, passing, items } = list
  const [first, ...others] = chosen
  if (first && others.length > 0) return { kind: 'stack', entries: chosen }
  if (first) return { kind: 'peek', entry: first }
  if (source.isError && source.data.length === 0) return { kind: 'unavailable' }
  if (!source.isFetched) return null
  if (source.data.length === 0) return { kind: 'nothing' }
  if (passing.length === 0) return { kind: 'nothing_matches' }
  const rows = items.flatMap((item) => (isHeading(item) ? [] : item))
  if (!region) return { kind: 'all', entries: rows }
  const inView = rows.filter(({ at }) => at && isPointInRegion(region, at))
  return { kind: 'nearby', entries: inView }
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  header: { position: 'absolute', top: 0, left: 0, right: 0, pointerEvents: 'none' },
  controls: { position: 'absolute', right: layout.gutter, gap: space.s2 },
})
