import {
  type Coordinates,
  DEFAULT_MAP_REGION,
  expandRegion,
  extentOf,
  isValidCoord,
  type MapRegion,
  sanitizeMapRegion,
  wrapLongitude,
} from '@fendles/core/places/mapRegion'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { groupBy } from '@fendles/core/values/groupBy'
import { CLOSEST_DELTA } from './map/closestDelta'
import type { MapSize } from './map/mapCanvasProps'
import type { MapPin } from './mapPin'

/** Pins that are too close to each other for a finger, drawn as one. */
export type Cluster<P extends MapPin = MapPin> = {
  /** The same for the same pins, wherever the map moves. */
  key: string
  lat: number
  lng: number
  members: readonly P[]
}

/** Points that a finger tells apart. */
const CELL = 44
const ZOOM_STEPS_PER_DOUBLING = 4
const LAST_LATITUDE = 85.05112878

/** The pins as a map of this size shows them. */
export function clusterPins<P extends MapPin>(
  pins: readonly P[],
  region: MapRegion,
  size: MapSize,
): Cluster<P>[] {
  return clusterPinsAtScale(pins, size.height > 0 ? worldScale(region, size) : 0)
}

/**
 * Points to a degree of longitude, in a few steps for each doubling: moving the map, or a little more of
 * it, changes no cluster.
 */
function worldScale({ longitudeDelta }: MapRegion, { width }: MapSize): number {
  if (!(longitudeDelta > 0) || !(width > 0)) return 0
  const doublings = Math.log2(width / longitudeDelta)
  return 2 ** (Math.round(doublings * ZOOM_STEPS_PER_DOUBLING) / ZOOM_STEPS_PER_DOUBLING)
}

function clusterPinsAtScale<P extends MapPin>(pins: readonly P[], scale: number): Cluster<P>[] {
  const valid = pins.filter(({ lat, lng }) => isValidCoord(lat, lng))
  const cells = groupBy(valid, (pin) => (scale === 0 ? pin.id : cellOf(pin, scale)))
  return [...cells.values()].map(clusterOf)
}

function cellOf(pin: Coordinates, scale: number): string {
  const { x, y } = projectToWorld(pin, scale)
  return `${Math.floor(x / CELL)},${Math.floor(y / CELL)}`
}

function projectToWorld({ lat, lng }: Coordinates, scale: number): { x: number; y: number } {
  const radians = (Math.min(Math.max(lat, -LAST_LATITUDE), LAST_LATITUDE) * Math.PI) / 180
  const north = Math.log(Math.tan(Math.PI / 4 + radians / 2)) / (2 * Math.PI)
  return { x: (lng + 180) * scale, y: (0.5 - north) * 360 * scale }
}

function clusterOf<P extends MapPin>(members: readonly P[]): Cluster<P> {
  const anchor = members.reduce((least, pin) => (pin.id < least.id ? pin : least))
  const { lat, lng } = anchor
  const key =
    members.length === 1
      ? anchor.id
      : `cluster:${members.length}:${hashIds(members.map(({ id }) => id))}`
  return { key, lat, lng, members }
}

/** FNV-1a, as a text. */
function hashIds(ids: readonly string[]): string {
  let hash = 2_166_136_261
  for (const id of [...ids].sort(compareTexts)) {
    for (let at = 0; at <= id.length; at++) {
      const unit = at < id.length ? id.charCodeAt(at) : 44
      hash = Math.imul(hash ^ unit, 16_777_619)
    }
  }
  return (hash >>> 0).toString(36)
}

/** Shows all pins of the cluster. */
export function regionForCluster({ members }: Cluster): MapRegion {
  if (members.length === 0) return DEFAULT_MAP_REGION
  const latitudes = extentOf(members.map(({ lat }) => lat))
  const longitudes = extentOf(members.map(({ lng }) => lng))
  return sanitizeMapRegion({
    latitude: latitudes.middle,
    longitude: longitudes.middle,
    latitudeDelta: Math.max(0.002, latitudes.length * 1.6),
    longitudeDelta: Math.max(0.002, longitudes.length * 1.6),
  })
}

/** Shows the pins of a cluster parted, with as much around them as still leaves them apart. */
export function partingRegion(cluster: Cluster, { width, height }: MapSize): MapRegion {
  const region = regionForCluster(cluster)
  const { latitudeDelta, longitudeDelta } = region
  const { tall, wide } = extentsOf(cluster)
  const share = Math.max(tall / latitudeDelta, wide / longitudeDelta)
  const maxScale = (Math.min(width, height) * share) / (2 * CELL)
  const wanted = CLOSEST_DELTA / Math.max(latitudeDelta, longitudeDelta)
  return expandRegion(region, Math.max(1, Math.min(maxScale, wanted)))
}

function extentsOf({ members }: Cluster) {
  return {
    tall: extentOf(members.map(({ lat }) => lat)).length,
    wide: extentOf(members.map(({ lng }) => lng)).length,
  }
}

/** Whether its pins part when the map comes as close as it takes to show them all. */
export function clusterCanSplit(cluster: Cluster, { width, height }: MapSize): boolean {
  const { members } = cluster
  if (members.length < 2) return false
  const { latitudeDelta, longitudeDelta } = regionForCluster(cluster)
  const { tall, wide } = extentsOf(cluster)
  if (!(width > 0) || !(height > 0)) return tall > 0 || wide > 0
  return tall > (latitudeDelta * CELL) / height || wide > (longitudeDelta * CELL) / width
}

/** What the map shows and what one can soon push into view. */
export function pinsNearRegion<P extends MapPin>(pins: readonly P[], region: MapRegion): P[] {
  const { latitude, longitude, latitudeDelta, longitudeDelta } = region
  return pins.filter(
    ({ lat, lng }) =>
      Math.abs(lat - latitude) <= latitudeDelta &&
      Math.abs(wrapLongitude(lng - longitude)) <= longitudeDelta,
  )
}
