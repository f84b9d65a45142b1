import { extentOf } from '@fendles/core/places/mapRegion'
import type { BlockPin } from './noteBlockContent'

/** In degrees: what is closer together than that lies in one spot. */
const MIN_SPAN = 0.005
/** The part of the field that stays free on each side. */
const INSET = 0.12

/** Where the pins stand in a field, as parts of its width and height. They fill it, whatever its shape. */
export function projectPins(pins: readonly BlockPin[]) {
  const longitudes = extentOf(pins.map(({ lng }) => lng))
  const latitudes = extentOf(pins.map(({ lat }) => lat))
  return pins.map(({ key, lat, lng }) => ({
    key,
    x: 0.5 + awayFromMiddle(lng, longitudes),
    y: 0.5 - awayFromMiddle(lat, latitudes),
  }))
}

function awayFromMiddle(degrees: number, { middle, length }: ReturnType<typeof extentOf>): number {
  return ((degrees - middle) / Math.max(length, MIN_SPAN)) * (1 - 2 * INSET)
}
