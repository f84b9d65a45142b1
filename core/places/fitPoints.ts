import { at } from '../values/at'
import { firstIndex } from '../values/firstIndex'
import { remainder } from '../values/remainder'
import {
  type Coordinates,
  extentOf,
  focusRegion,
  isPointInRegion,
  isRegionSignificantlyDifferent,
  isValidCoord,
  type MapRegion,
  sanitizeMapRegion,
} from './mapRegion'

/** The size of the map on screen, in density-independent pixels. */
type MapSize = { width: number; height: number }

/** The range of longitudes that contains all points. It goes `span` degrees east from `start`. */
type LongitudeArc = { start: number; span: number }

/** The size of the visible region relative to the extent of the points. */
const PAD = 1.4
/** How far a pin must be from the map's edge to be fully visible, in density-independent pixels. */
const PIN_CLEARANCE = 20
const MAX_SPAN_DEGREES = 170
const TOLERANCE = 1e-6

/**
 * The region that shows all points. It may cross the date line: Fiji and Hawaii are shown across the Pacific. If the
 * points are too far apart for one map, the region contains as many as possible. Null if no point is valid, or if the
 * map has no size yet.
 */
export function fitRegionFor(points: readonly Coordinates[], size: MapSize): MapRegion | null {
  const valid = points.filter(({ lat, lng }) => isValidCoord(lat, lng))
  const [first, ...others] = valid
  if (!first || size.width <= 0 || size.height <= 0) return null
  if (others.length === 0) return focusRegion(first)
  const latitudes = extentOf(valid.map(({ lat }) => lat))
  const longitudes = valid.map(({ lng }) => lng)
  const arc = shortestLongitudeArc(longitudes)
  const span = arc.span * PAD
  return sanitizeMapRegion({
    latitude: latitudes.middle,
    longitude: span > MAX_SPAN_DEGREES ? centreWithMostPins(longitudes, arc, size) : centreOf(arc),
    latitudeDelta: latitudes.length * PAD,
    longitudeDelta: span,
  })
}

export function shortestLongitudeArc(longitudes: readonly number[]): LongitudeArc {
  const sorted = [...longitudes].sort((a, b) => a - b)
  const lowest = at(sorted, 0)
  let gap = lowest + 360 - at(sorted, sorted.length - 1)
  let start = lowest
  for (const [index, longitude] of sorted.entries()) {
    const before = sorted[index - 1]
    if (before === undefined || longitude - before <= gap) continue
    gap = longitude - before
    start = longitude
  }
  return { start, span: 360 - gap }
}

function centreOf({ start, span }: LongitudeArc): number {
  return start + span / 2
}

/** The centre of the view that contains the most pins. If several do, the one nearest the middle of `arc`. */
function centreWithMostPins(
  longitudes: readonly number[],
  arc: LongitudeArc,
  { width }: MapSize,
): number {
  const margin = (PIN_CLEARANCE / width) * MAX_SPAN_DEGREES
  if (2 * margin >= MAX_SPAN_DEGREES) return centreOf(arc)
  const offsets = longitudes.map((longitude) => remainder(longitude - arc.start, 360))
  const sorted = [...offsets].sort((a, b) => a - b)
  // Only checks views with a pin at one of their edges. Any other view can be moved to such a position and still show
  // the same pins.
  const starts = offsets.flatMap((offset) => [offset - margin, offset + margin - MAX_SPAN_DEGREES])
  let best = { pins: 0, centre: arc.span / 2 }
  for (const start of starts) {
    const first = firstIndex(sorted, (offset) => offset >= start + margin - TOLERANCE)
    const end = firstIndex(
      sorted,
      (offset) => offset > start + MAX_SPAN_DEGREES - margin + TOLERANCE,
    )
    const pins = end - first
    if (pins <= 0 || pins < best.pins) continue
    const centre = (at(sorted, first) + at(sorted, end - 1)) / 2
    const awayFromMiddle = (other: number) => Math.abs(other - arc.span / 2)
    const isNearer = awayFromMiddle(centre) < awayFromMiddle(best.centre) - TOLERANCE
    if (pins > best.pins || isNearer) best = { pins, centre }
  }
  return arc.start + best.centre
}

type ShownMap = { region: MapRegion; size: MapSize }

function isPinFullyVisible(point: Coordinates, { region, size }: ShownMap): boolean {
  const latitudeDelta = region.latitudeDelta * (1 - (2 * PIN_CLEARANCE) / size.height)
  const longitudeDelta = region.longitudeDelta * (1 - (2 * PIN_CLEARANCE) / size.width)
  if (!(latitudeDelta >= 0) || !(longitudeDelta >= 0)) return false
  return isPointInRegion({ ...region, latitudeDelta, longitudeDelta }, point)
}

/** Whether `fitted` shows points that aren't visible now, or differs significantly from the region shown. */
export function canFitBetter(
  points: readonly Coordinates[],
  shown: ShownMap,
  fitted: MapRegion,
): boolean {
  const couldShow = points.filter((point) => isPinFullyVisible(point, { ...shown, region: fitted }))
  if (couldShow.some((point) => !isPinFullyVisible(point, shown))) return true
  return points.length > 0 && isRegionSignificantlyDifferent(fitted, shown.region)
}
