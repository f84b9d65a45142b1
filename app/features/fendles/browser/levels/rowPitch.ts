import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'

/** Room for a name on two lines and for its counts. */
const ROW_HEIGHT = 96

/**
 * From one name to the next beside the previews. All are equally far apart, so that each can come to
 * rest in the place beside its preview.
 */
export function rowPitch(fontScale: number): number {
  return Math.round(ROW_HEIGHT * Math.min(fontScale, MAX_FONT_SIZE_MULTIPLIER))
}

/** The row in the place beside the preview, for a list scrolled so far. */
export function rowInFront(offset: number, { pitch, count }: { pitch: number; count: number }) {
  return Math.min(count - 1, Math.max(0, Math.round(offset / pitch)))
}
