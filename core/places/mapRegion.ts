import { remainder } from '../values/remainder'

/** A visible part of the world: its centre and size in degrees. */
export type MapRegion = {
  latitude: number
  longitude: number
  latitudeDelta: number
  longitudeDelta: number
}

export type Coordinates = { lat: number; lng: number }

export const DEFAULT_MAP_REGION: MapRegion = {
  latitude: 37.7749,
  longitude: -122.4194,
  latitudeDelta: 0.2,
  longitudeDelta: 0.2,
}

/** The size of the region around a single place, in degrees. */
export const FOCUS_DELTA = 0.008

const MIN_DELTA = 0.0005
const MAX_LATITUDE_DELTA = 180
const MAX_LONGITUDE_DELTA = 170
/** A map that shows more than this zooms in when it moves to a place. */
const MAX_KEPT_DELTA = 1.5
/** To find where most points are, they are counted in squares of this size, in degrees. */
const HOME_CELL = 0.5
const TOLERANCE = 1e-9

export function isValidCoord(lat: unknown, lng: unknown): boolean {
  return isWithin(lat, 90) && isWithin(lng, 180)
}

function isWithin(degrees: unknown, limit: number): boolean {
  return Number.isFinite(degrees) && Math.abs(degrees as number) <= limit
}

export function hasResolvedCoords<Place extends { lat: number | null; lng: number | null }>(
  place: Place,
): place is Place & Coordinates {
  return isValidCoord(place.lat, place.lng)
}

export function wrapLongitude(degrees: number): number {
  return remainder(degrees + 180, 360) - 180
}

/** Limits a region to what every map can show: between the poles, and neither too small nor too wide. */
export function sanitizeMapRegion(region: MapRegion | null | undefined): MapRegion {
  if (!region || !isFiniteRegion(region)) return DEFAULT_MAP_REGION
  const longitude =
    Math.abs(region.longitude) <= 180 ? region.longitude : wrapLongitude(region.longitude)
  const longitudeDelta = clamp(Math.abs(region.longitudeDelta), MIN_DELTA, MAX_LONGITUDE_DELTA)
  let latitude = clamp(region.latitude, -90, 90)
  let latitudeDelta = clamp(Math.abs(region.latitudeDelta), MIN_DELTA, MAX_LATITUDE_DELTA)
  for (const pole of [90, -90]) {
    const reachesOver = () => Math.sign(pole) * latitude + latitudeDelta / 2 > 90
    if (!reachesOver()) continue
    const room = 2 * Math.abs(pole - latitude)
    latitudeDelta = Math.min(latitudeDelta, Math.max(MIN_DELTA, room))
    if (reachesOver()) latitude = pole - (Math.sign(pole) * latitudeDelta) / 2
  }
  return { latitude, longitude, latitudeDelta, longitudeDelta }
}

function isFiniteRegion(region: MapRegion): boolean {
  const { latitude, longitude, latitudeDelta, longitudeDelta } = region
  return [latitude, longitude, latitudeDelta, longitudeDelta].every(Number.isFinite)
}

function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max)
}

/** A region that contains all points, unless they are too far apart or on both sides of the 180th meridian. */
export function computeInitialRegion(points: readonly Coordinates[]): MapRegion {
  const valid = points.filter(({ lat, lng }) => isValidCoord(lat, lng))
  if (valid.length === 0) return DEFAULT_MAP_REGION
  const latitudes = extentOf(valid.map(({ lat }) => lat))
  const longitudes = extentOf(valid.map(({ lng }) => lng))
  return sanitizeMapRegion({
    latitude: latitudes.middle,
    longitude: longitudes.middle,
    latitudeDelta: Math.max(0.01, latitudes.length * 1.4),
    longitudeDelta: Math.max(0.01, longitudes.length * 1.4),
  })
}

/** Uses a loop, because `Math.min` can't take thousands of arguments. */
export function extentOf(values: readonly number[]): { middle: number; length: number } {
  let min = Number.POSITIVE_INFINITY
  let max = Number.NEGATIVE_INFINITY
  for (const value of values) {
    min = Math.min(min, value)
    max = Math.max(max, value)
  }
  return { middle: (min + max) / 2, length: max - min }
}

/** The area with the most points. */
export function computeHomeRegion(points: readonly Coordinates[]): MapRegion {
  const valid = points.filter(({ lat, lng }) => isValidCoord(lat, lng))
  const cellOf = ({ lat, lng }: Coordinates) => ({
    row: Math.floor(lat / HOME_CELL),
    column: Math.floor(lng / HOME_CELL),
  })
  const counts = new Map<string, { row: number; column: number; count: number }>()
  for (const point of valid) {
    const { row, column } = cellOf(point)
    const cell = counts.get(`${row}:${column}`) ?? { row, column, count: 0 }
    cell.count++
    counts.set(`${row}:${column}`, cell)
  }
  const [first, ...others] = counts.values()
  if (!first) return DEFAULT_MAP_REGION
  const home = others.reduce((most, cell) => (cell.count > most.count ? cell : most), first)
  const isNearHome = (point: Coordinates) => {
    const { row, column } = cellOf(point)
    return Math.abs(row - home.row) <= 1 && Math.abs(column - home.column) <= 1
  }
  return computeInitialRegion(valid.filter(isNearHome))
}

export function focusRegion({ lat, lng }: Coordinates, delta = FOCUS_DELTA): MapRegion {
  return sanitizeMapRegion({
    latitude: lat,
    longitude: lng,
    latitudeDelta: delta,
    longitudeDelta: delta,
  })
}

/** Moves to a point and keeps the zoom, unless the map shows a very large area. */
export function recenterRegion(
  current: MapRegion | null,
  { lat, lng }: Coordinates,
  focusDelta = FOCUS_DELTA,
): MapRegion {
  const keepZoom = (delta = focusDelta) => (delta > MAX_KEPT_DELTA ? focusDelta : delta)
  return sanitizeMapRegion({
    latitude: lat,
    longitude: lng,
    latitudeDelta: keepZoom(current?.latitudeDelta),
    longitudeDelta: keepZoom(current?.longitudeDelta),
  })
}

export function regionCenter({ latitude, longitude }: MapRegion): Coordinates {
  return { lat: latitude, lng: longitude }
}

export function expandRegion(region: MapRegion, factor: number): MapRegion {
  return sanitizeMapRegion({
    ...region,
    latitudeDelta: region.latitudeDelta * factor,
    longitudeDelta: region.longitudeDelta * factor,
  })
}

/** Also works if the region crosses the 180th meridian. */
export function isPointInRegion(region: MapRegion | null, { lat, lng }: Coordinates): boolean {
  if (!region || !isFiniteRegion(region) || !isValidCoord(lat, lng)) return false
  const { latitude, longitude, latitudeDelta, longitudeDelta } = region
  if (latitudeDelta < 0 || longitudeDelta < 0) return false
  return (
    Math.abs(lat - latitude) <= latitudeDelta / 2 + TOLERANCE &&
    Math.abs(wrapLongitude(lng - longitude)) <= longitudeDelta / 2 + TOLERANCE
  )
}

export function isRegionSignificantlyDifferent(
  before: MapRegion | null,
  after: MapRegion | null,
): boolean {
  if (!before || !after) return false
  const zoom = after.latitudeDelta / before.latitudeDelta
  return (
    Math.abs(after.latitude - before.latitude) > 0.2 * before.latitudeDelta ||
    Math.abs(wrapLongitude(after.longitude - before.longitude)) > 0.2 * before.longitudeDelta ||
    zoom > 1.3 ||
    zoom < 0.75
  )
}
