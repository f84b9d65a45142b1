import { type MapRegion, sanitizeMapRegion } from '@fendles/core/places/mapRegion'
import type { Covered } from './mapCanvasProps'

type Room = Covered & { height: number }

/** Of what a whole map shows, the part that nothing covers. */
export function clearRegion(whole: MapRegion, { top, bottom, height }: Room): MapRegion {
  const perPoint = whole.latitudeDelta / height
  return sanitizeMapRegion({
    ...whole,
    latitude: whole.latitude + ((bottom - top) / 2) * perPoint,
    latitudeDelta: (height - top - bottom) * perPoint,
  })
}

/** What the whole map has to show, for the region to fill the part that nothing covers. */
export function wholeRegion(clear: MapRegion, { top, bottom, height }: Room): MapRegion {
  const perPoint = clear.latitudeDelta / (height - top - bottom)
  return sanitizeMapRegion({
    ...clear,
    latitude: clear.latitude - ((bottom - top) / 2) * perPoint,
    latitudeDelta: height * perPoint,
  })
}
