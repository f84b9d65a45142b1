import { duration } from '../motion/motion'

/** The minimum gap between the status bar and a sheet. */
const SHEET_TOP_GAP = 16

/** The highest position of a sheet's top edge, from the top of the window. Undefined for the sheet's default. */
export function sheetTopLimit(window: {
  platform: string
  requestedTopInset?: number
  safeTop: number
  statusBarHeight?: number | null
}): number | undefined {
  const { platform, requestedTopInset, safeTop, statusBarHeight } = window
  if (platform !== 'android') return requestedTopInset
  return Math.max(requestedTopInset ?? 0, Math.max(safeTop, statusBarHeight ?? 0) + SHEET_TOP_GAP)
}

/** Whether to close the keyboard together with a sheet: only if it wasn't open before the sheet. */
export function keyboardGoesWithSheet(keyboard: {
  upWhenOpened: boolean
  upNow: boolean
}): boolean {
  return keyboard.upNow && !keyboard.upWhenOpened
}

/** How long a sheet fades out before it closes. Without reduced motion, it slides down instead. */
export function sheetFadeDelayMs({ reduced }: { reduced: boolean }): number {
  return reduced ? duration.fadeOut : 0
}

/** Leaves part of the screen behind the sheet visible on most phones. */
const MAX_HEIGHT = 680

/** The maximum height of a sheet with the given available height. */
export function sheetMaxHeight(room: number): number {
  return Math.min(MAX_HEIGHT, room - SHEET_TOP_GAP)
}
