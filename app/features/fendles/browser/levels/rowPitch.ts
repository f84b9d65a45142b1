import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'

/** Fits a name on two lines and the counts below. */
const ROW_HEIGHT = 96

/**
 * The distance from one name to the next. It is the same for all rows, so that scrolling can stop with any row exactly
 * next to the preview.
 */
export function rowPitch(fontScale: number): number {
  return Math.round(ROW_HEIGHT * Math.min(fontScale, MAX_FONT_SIZE_MULTIPLIER))
}

/** The index of the row next to the preview, at the given scroll position. */
export function rowInFront(offset: number, { pitch, count }: { pitch: number; count: number }) {
  return Math.min(count - 1, Math.max(0, Math.round(offset / pitch)))
}
