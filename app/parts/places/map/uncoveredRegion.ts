import { type MapRegion, sanitizeMapRegion } from '@fendles/core/places/mapRegion'
import type { Covered } from './mapCanvasProps'

type CoveredMap = Covered & { height: number }

export function uncoveredRegion(whole: MapRegion, { top, bottom, height }: CoveredMap): MapRegion {
  const perPoint = whole.latitudeDelta / height
  return sanitizeMapRegion({
    ...whole,
    latitude: whole.latitude + ((bottom - top) / 2) * perPoint,
    latitudeDelta: (height - top - bottom) * perPoint,
  })
}

/** The region of the whole map, including covered parts, if `uncovered` is its visible part. */
export function wholeRegion(uncovered: MapRegion, { top, bottom, height }: CoveredMap): MapRegion {
  const perPoint = uncovered.latitudeDelta / (height - top - bottom)
  return sanitizeMapRegion({
    ...uncovered,
    latitude: uncovered.latitude - ((bottom - top) / 2) * perPoint,
    latitudeDelta: height * perPoint,
  })
}
