import type { ScrollState } from './frameHide'

type Track = { top: number; height: number }

const MIN_HEIGHT = 44

/** Proportional to the visible part of the list, but large enough to grab. */
export function thumbHeight({ contentHeight, viewportHeight }: ScrollState, track: Track): number {
  'worklet'
  const share = contentHeight > 0 ? viewportHeight / contentHeight : 1
  return Math.min(track.height, Math.max(MIN_HEIGHT, track.height * share))
}

export function thumbTop(scroll: ScrollState, track: Track): number {
  'worklet'
  const range = scroll.contentHeight - scroll.viewportHeight
  const share = range > 0 ? Math.min(1, Math.max(0, scroll.y / range)) : 0
  return track.top + share * (track.height - thumbHeight(scroll, track))
}

export function offsetForThumb(top: number, scroll: ScrollState, track: Track): number {
  'worklet'
  const room = track.height - thumbHeight(scroll, track)
  const share = room > 0 ? Math.min(1, Math.max(0, (top - track.top) / room)) : 0
  return share * Math.max(0, scroll.contentHeight - scroll.viewportHeight)
}
