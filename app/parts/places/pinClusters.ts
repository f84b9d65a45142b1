import {
  type Coordinates,
  expandRegion,
  extentOf,
  isValidCoord,
  type MapRegion,
  sanitizeMapRegion,
  wrapLongitude,
} from '@fendles/core/places/mapRegion'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { fnv1a } from '@fendles/core/values/fnv1a'
import { groupBy } from '@fendles/core/values/groupBy'
import { CLOSEST_DELTA } from './map/closestDelta'
import type { MapSize } from './map/mapCanvasProps'
import { worldY } from './map/worldY'

/** A single pin, or several that are shown as one marker because they are too close to be tapped separately. */
export type Cluster<P extends MapPin = MapPin> = {
  /** Stays the same for the same pins when the map moves. */
  key: string
  lat: number
  lng: number
  members: readonly P[]
}

/** Pins in the same grid cell form a cluster. This is the width and height of a cell, in points. */
const CELL_SIZE = 44
const ZOOM_STEPS_PER_DOUBLING = 4

export function clusterPins<P extends MapPin>(
  pins: readonly P[],
  region: MapRegion,
  size: MapSize,
): Cluster<P>[] {
  const valid = pins.filter(({ lat, lng }) => isValidCoord(lat, lng))
  const scale = worldScale(region, size)
  const cells = groupBy(valid, (pin) => (scale === null ? pin.id : cellOf(pin, scale)))
  return [...cells.values()].map(clusterOf)
}

/**
 * Points per degree of longitude, rounded to a few steps for each zoom level. This way, clusters don't change when
 * the map moves or zooms slightly. Null for a map without a size.
 */
function worldScale({ longitudeDelta }: MapRegion, { width, height }: MapSize): number | null {
  if (!(longitudeDelta > 0 && width > 0 && height > 0)) return null
  const doublings = Math.log2(width / longitudeDelta)
  return 2 ** (Math.round(doublings * ZOOM_STEPS_PER_DOUBLING) / ZOOM_STEPS_PER_DOUBLING)
}

function cellOf({ lat, lng }: Coordinates, scale: number): string {
  const [x, y] = [(lng + 180) * scale, worldY(lat) * 360 * scale]
  return `${Math.floor(x / CELL_SIZE)},${Math.floor(y / CELL_SIZE)}`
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

function hashIds(ids: readonly string[]): string {
  return fnv1a(`${ids.toSorted(compareTexts).join()},`).toString(36)
}

function regionForCluster({ members }: Cluster): MapRegion {
  const latitudes = extentOf(members.map(({ lat }) => lat))
  const longitudes = extentOf(members.map(({ lng }) => lng))
  // Leaves space around the pins, even if all of them are in the same place.
  return sanitizeMapRegion({
    latitude: latitudes.middle,
    longitude: longitudes.middle,
    latitudeDelta: Math.max(0.002, latitudes.length * 1.6),
    longitudeDelta: Math.max(0.002, longitudes.length * 1.6),
  })
}

/** Zooms in closer than `CLOSEST_DELTA` only if that is needed to split the cluster. */
export function regionThatSplitsCluster(cluster: Cluster, { width, height }: MapSize): MapRegion {
  const region = regionForCluster(cluster)
  const { latitudeDelta, longitudeDelta } = region
  const { tall, wide } = extentsOf(cluster)
  const share = Math.max(tall / latitudeDelta, wide / longitudeDelta)
  // If the region were enlarged further, the pins could be too close together and form a cluster again.
  const maxScale = (Math.min(width, height) * share) / (2 * CELL_SIZE)
  const wanted = CLOSEST_DELTA / Math.max(latitudeDelta, longitudeDelta)
  return expandRegion(region, Math.max(1, Math.min(maxScale, wanted)))
}

function extentsOf({ members }: Cluster) {
  return {
    tall: extentOf(members.map(({ lat }) => lat)).length,
    wide: extentOf(members.map(({ lng }) => lng)).length,
  }
}

/** Whether the cluster splits when the map zooms in to `regionForCluster`. */
export function clusterCanSplit(cluster: Cluster, { width, height }: MapSize): boolean {
  const { members } = cluster
  if (members.length < 2) return false
  const { latitudeDelta, longitudeDelta } = regionForCluster(cluster)
  const { tall, wide } = extentsOf(cluster)
  if (!(width > 0) || !(height > 0)) return tall > 0 || wide > 0
  return tall > (latitudeDelta * CELL_SIZE) / height || wide > (longitudeDelta * CELL_SIZE) / width
}

export function pinsNearRegion<P extends MapPin>(pins: readonly P[], region: MapRegion): P[] {
  const { latitude, longitude, latitudeDelta, longitudeDelta } = region
  return pins.filter(
    ({ lat, lng }) =>
      Math.abs(lat - latitude) <= latitudeDelta &&
      Math.abs(wrapLongitude(lng - longitude)) <= longitudeDelta,
  )
}

type MapPin = Coordinates & { id: string }
