import { type MapRegion, sanitizeMapRegion } from '@fendles/core/places/mapRegion'
import type { Covered } from './mapCanvasProps'

type Room = Covered & { height: number }

export function uncoveredRegion(whole: MapRegion, { top, bottom, height }: Room): MapRegion {
  const perPoint = whole.latitudeDelta / height
  return sanitizeMapRegion({
    ...whole,
    latitude: whole.latitude + ((bottom - top) / 2) * perPoint,
    latitudeDelta: (height - top - bottom) * perPoint,
  })
}

/** The region the whole map must show, so that `uncovered` fills the part that isn't covered. */
export function wholeRegion(uncovered: MapRegion, { top, bottom, height }: Room): MapRegion {
  const perPoint = uncovered.latitudeDelta / (height - top - bottom)
  return sanitizeMapRegion({
    ...uncovered,
    latitude: uncovered.latitude - ((bottom - top) / 2) * perPoint,
    latitudeDelta: height * perPoint,
  })
}
