import type { ScrollPlace } from './frameHide'

/** The stretch along which the thumb moves. */
export type Track = { top: number; height: number }

const LEAST_HEIGHT = 44

/** As long as the part of the list that one sees, but never too short to take hold of. */
export function thumbHeight({ contentHeight, viewportHeight }: ScrollPlace, track: Track): number {
  'worklet'
  const share = contentHeight > 0 ? viewportHeight / contentHeight : 1
  return Math.min(track.height, Math.max(LEAST_HEIGHT, track.height * share))
}

export function thumbTop(place: ScrollPlace, track: Track): number {
  'worklet'
  const range = place.contentHeight - place.viewportHeight
  const share = range > 0 ? Math.min(1, Math.max(0, place.y / range)) : 0
  return track.top + share * (track.height - thumbHeight(place, track))
}

/** How far the list is scrolled when the thumb stands there. */
export function offsetForThumb(top: number, place: ScrollPlace, track: Track): number {
  'worklet'
  const room = track.height - thumbHeight(place, track)
  const share = room > 0 ? Math.min(1, Math.max(0, (top - track.top) / room)) : 0
  return share * Math.max(0, place.contentHeight - place.viewportHeight)
}
