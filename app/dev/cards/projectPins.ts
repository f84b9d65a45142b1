import { extentOf } from '@fendles/core/places/mapRegion'
import type { BlockPin } from './noteBlockContent'

/** The minimum width and height of the shown area, in degrees, so that close pins stay close. */
const MIN_SPAN = 0.005
/** The empty margin on each side, as a share of the width or height. */
const INSET = 0.12

/**
 * The positions of the pins as shares of the width and height. They are spread to fill the whole area, whatever its
 * shape.
 */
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
