import { AppText } from '@fendles/design'
import 'leaflet/dist/leaflet.css'
import { MAP_CREDIT, MAP_TILES } from '@fendles/app/base/config/buildConfig'
import { type MapRegion, sanitizeMapRegion, wrapLongitude } from '@fendles/core/places/mapRegion'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import {
  type FitBoundsOptions,
  type LatLngBounds,
  Map as Leaflet,
  latLngBounds,
  TileLayer,
} from 'leaflet'
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { LandLayer } from './LandLayer.web'
import { LeafletContext, type ShownMap } from './leafletContext.web'
import { type Covered, type MapCanvasProps, NOT_COVERED } from './mapCanvasProps'
import type { MapType } from './mapType'
import { pressNearestMark } from './pressNearestMark.web'

const CLOSEST_ZOOM = 19

export function MapCanvas(props: MapCanvasProps) {
  const { ref, mapType = 'standard', isStill = false, label, children } = props
  const { top, bottom } = props.covered ?? NOT_COVERED
  const [start] = useState(props.start)
  const container = useRef<HTMLElement>(null)
  const [map, setMap] = useState<ShownMap | null>(null)
  /** The position that `begin` gave the map, to detect whether it has been moved since. */
  const beginning = useRef('')
  const [isMeasured, setIsMeasured] = useState(false)
  const isMoving = useRef(false)

  const settle = useEffectEvent((settled: Leaflet) => {
    const { x: width, y } = settled.getSize()
    const height = y - top - bottom
    if (width > 0 && height > 0) {
      props.onSettle?.({
        region: regionOf(settled, { top, bottom }),
        size: { width, height },
        whole: sanitizeMapRegion(regionOf(settled, NOT_COVERED)),
      })
    }
  })
  const press = useEffectEvent((target: EventTarget | null) => {
    const isOnMark = target instanceof Element && target.closest('.leaflet-marker-icon') !== null
    if (!isOnMark) props.onPress?.()
  })
  const begin = useEffectEvent((drawn: Leaflet) => {
    const [region, covered] =
      'fit' in start ? [start.fit, { top, bottom }] : [start.whole, NOT_COVERED]
    drawn.fitBounds(boundsOf(region), { ...paddingOf(covered), animate: false })
    beginning.current = whereaboutsOf(drawn)
  })
  const create = useEffectEvent((element: HTMLElement) => {
    const canMove = !isStill
    const created = new Leaflet(element, {
      attributionControl: false,
      zoomControl: false,
      // Smaller steps than the default, so that a region fills the map.
      zoomSnap: 0.25,
      minZoom: 1,
      maxZoom: CLOSEST_ZOOM,
      worldCopyJump: false,
      maxBounds: [
        [-85, Number.NEGATIVE_INFINITY],
        [85, Number.POSITIVE_INFINITY],
      ],
      dragging: canMove,
      touchZoom: canMove,
      scrollWheelZoom: canMove,
      doubleClickZoom: canMove,
      boxZoom: canMove,
      keyboard: canMove,
    })
    begin(created)
    return created
  })
  useEffect(() => {
    const element = container.current
    if (!element || !isMeasured) return
    const created = create(element)
    element.addEventListener('click', pressNearestMark, { capture: true })
    created.on('movestart', () => {
      isMoving.current = true
    })
    created.on('moveend resize click', () => {
      isMoving.current = false
      settle(created)
    })
    created.on('click', ({ originalEvent }) => press(originalEvent.target))
    setMap({ leaflet: created, isDragged: followDrags(created) })
    settle(created)
    return () => {
      element.removeEventListener('click', pressNearestMark, { capture: true })
      created.remove()
      setMap(null)
    }
  }, [isMeasured])

  useEffect(() => {
    if (!map || top + bottom === 0) return
    // How much of the map is covered is only known after the map was created. If nobody has moved the map since, the
    // initial region is fitted again.
    if (whereaboutsOf(map.leaflet) === beginning.current) begin(map.leaflet)
    if (!isMoving.current) settle(map.leaflet)
  }, [map, top, bottom])

  useImperativeHandle(
    ref,
    () => ({
      show(region) {
        beginning.current = ''
        map?.leaflet.flyToBounds(boundsOf(region), {
          ...paddingOf({ top, bottom }),
          duration: 0.5,
        })
      },
    }),
    [map, top, bottom],
  )
  useGround(map?.leaflet ?? null, mapType)
  const { mapWater, secondary, card } = useTheme().color
  return (
    <View
      style={[styles.fill, { backgroundColor: mapWater }]}
      onLayout={({ nativeEvent: { layout } }) => {
        if (layout.width > 0 && layout.height > 0) setIsMeasured(true)
        map?.leaflet.invalidateSize({ animate: false })
      }}
    >
      <section
        ref={container}
        aria-label={label}
        style={{
          position: 'absolute',
          inset: 0,
          // Keeps the map's layers, which have high z-indexes, below elements on top of the map.
          isolation: 'isolate',
          background: 'none',
          font: 'inherit',
          pointerEvents: isStill ? 'none' : 'auto',
        }}
      />
      {map && <LeafletContext value={map}>{children}</LeafletContext>}
      {MAP_CREDIT && tilesOf(mapType) && (
        <AppText
          type="caption"
          color={secondary}
          numberOfLines={1}
          style={[styles.credit, { bottom: bottom + space.s1, backgroundColor: card }]}
        >
          {MAP_CREDIT}
        </AppText>
      )}
    </View>
  )
}

function followDrags(map: Leaflet): () => boolean {
  let isDragged = false
  map.on('dragstart', () => {
    isDragged = true
  })
  const reset = () => {
    isDragged = false
  }
  map.getContainer().addEventListener('pointerdown', reset, { capture: true })
  return () => isDragged
}

const whereaboutsOf = (map: Leaflet) => `${map.getCenter()} ${map.getZoom()}`

function tilesOf(mapType: MapType): string | null {
  return mapType === 'mutedStandard' ? null : MAP_TILES[mapType]
}

/**
 * The land drawn by the app, with the tiles of a map service on top if one is configured. The land stays visible where
 * tiles can't be loaded.
 */
function useGround(map: Leaflet | null, mapType: MapType): void {
  const { mapLand: land, mapWater: water, secondary: town } = useTheme().color
  useEffect(() => {
    if (!map) return
    const layer = new LandLayer({ land, water, town }).addTo(map)
    return () => {
      layer.remove()
    }
  }, [map, land, water, town])

  const tiles = tilesOf(mapType)
  useEffect(() => {
    if (!map || !tiles) return
    const options = { maxZoom: CLOSEST_ZOOM, zIndex: 2, referrerPolicy: 'no-referrer' } as const
    const layer = new TileLayer(tiles, options).addTo(map)
    return () => {
      layer.remove()
    }
  }, [map, tiles])
}

/**
 * Slightly smaller than the region. The map only zooms in steps, so with the exact region, it
 * would zoom out a little further each time its position is saved and restored.
 */
function boundsOf(region: MapRegion): LatLngBounds {
  const { latitude, longitude, latitudeDelta, longitudeDelta } = sanitizeMapRegion(region)
  const corner = (side: 1 | -1): [number, number] => [
    latitude + (side * latitudeDelta) / 2,
    longitude + (side * longitudeDelta) / 2,
  ]
  return latLngBounds(corner(-1), corner(1)).pad(-0.04)
}

function paddingOf({ top, bottom }: Covered): FitBoundsOptions {
  return { paddingTopLeft: [0, top], paddingBottomRight: [0, bottom] }
}

/**
 * The region in the part of the map that isn't covered. Don't use `sanitizeMapRegion` here, because
 * clustering needs the real size even if the map is zoomed out very far.
 */
function regionOf(map: Leaflet, { top, bottom }: Covered): MapRegion {
  const { x, y } = map.getSize()
  const bounds = latLngBounds(
    map.containerPointToLatLng([0, y - bottom]),
    map.containerPointToLatLng([x, top]),
  )
  const [south, north] = [Math.max(-90, bounds.getSouth()), Math.min(90, bounds.getNorth())]
  return {
    latitude: (south + north) / 2,
    longitude: wrapLongitude(bounds.getCenter().lng),
    latitudeDelta: north - south,
    longitudeDelta: bounds.getEast() - bounds.getWest(),
  }
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  credit: {
    position: 'absolute',
    right: space.s2,
    maxWidth: '90%',
    paddingHorizontal: space.s1,
    borderRadius: radius.sm,
    opacity: 0.8,
    pointerEvents: 'none',
  },
})
