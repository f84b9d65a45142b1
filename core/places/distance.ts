import { type Coordinates, isValidCoord } from './mapRegion'

const EARTH_DIAMETER = 12_742_000

/** NaN if a point is unknown. */
export function haversineMeters(
  from: Coordinates | null | undefined,
  to: Coordinates | null | undefined,
): number {
  if (!from || !to) return Number.NaN
  if (!isValidCoord(from.lat, from.lng) || !isValidCoord(to.lat, to.lng)) return Number.NaN
  const sinSquared = (degrees: number) => Math.sin((degrees * Math.PI) / 360) ** 2
  const cos = (degrees: number) => Math.cos((degrees * Math.PI) / 180)
  const h =
    sinSquared(to.lat - from.lat) + cos(from.lat) * cos(to.lat) * sinSquared(to.lng - from.lng)
  return EARTH_DIAMETER * Math.asin(Math.min(1, Math.sqrt(h)))
}

/** "240 m", "1.3 km", "12 km". Empty if the distance is unknown. */
export function distanceLabel(meters: number): string {
  if (!Number.isFinite(meters) || meters < 0) return ''
  if (meters < 1000) return `${Math.round(meters / 10) * 10} m`
  const kilometres = meters / 1000
  if (kilometres < 10) return `${(Math.round(meters / 100) / 10).toFixed(1)} km`
  return `${Math.round(kilometres)} km`
}
