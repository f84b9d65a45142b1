import type { MapStart } from '@fendles/app/parts/places/map/mapCanvasProps'
import { withSurroundings } from '@fendles/app/parts/places/map/surroundings'
import {
  type Coordinates,
  computeHomeRegion,
  expandRegion,
  isPointInRegion,
  type MapRegion,
  sanitizeMapRegion,
} from '@fendles/core/places/mapRegion'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'

const savedSchema = z
  .object({
    v: z.literal(1),
    lat: z.number().min(-90).max(90),
    lng: z.number().min(-180).max(180),
    latD: z.number().min(0.00001).max(180),
    lngD: z.number().min(0.00001).max(180),
  })
  .transform(
    ({ lat, lng, latD, lngD }): MapRegion => ({
      latitude: lat,
      longitude: lng,
      latitudeDelta: latD,
      longitudeDelta: lngD,
    }),
  )

export function encodeSavedRegion(region: MapRegion): string {
  const { latitude: lat, longitude: lng, latitudeDelta: latD, longitudeDelta: lngD } = region
  return JSON.stringify({ v: 1, lat, lng, latD, lngD })
}

export function parseSavedRegion(text: string | null): MapRegion | null {
  return savedSchema.safeParse(parsedJson(text)).data ?? null
}

/**
 * Opens the map where the person left it. If that area no longer contains any of their places, the map opens where
 * most of the places are.
 */
export function resolveStartRegion(
  stored: string | null,
  points: readonly Coordinates[],
): MapStart {
  const saved = parseSavedRegion(stored)
  const around = saved && expandRegion(saved, 1.5)
  const isUsable = points.length === 0 || points.some((point) => isPointInRegion(around, point))
  if (saved && isUsable) return { whole: sanitizeMapRegion(saved) }
  return { fit: withSurroundings(computeHomeRegion(points)) }
}

/** Whether the map has moved or zoomed far enough for the new region to be stored. */
export function hasRegionMoved(before: MapRegion | null, after: MapRegion): boolean {
  if (!before) return true
  const tall = 0.05 * Math.abs(before.latitudeDelta)
  const wide = 0.05 * Math.abs(before.longitudeDelta)
  return (
    Math.abs(after.latitude - before.latitude) > tall ||
    Math.abs(after.longitude - before.longitude) > wide ||
    Math.abs(after.latitudeDelta - before.latitudeDelta) > tall ||
    Math.abs(after.longitudeDelta - before.longitudeDelta) > wide
  )
}
