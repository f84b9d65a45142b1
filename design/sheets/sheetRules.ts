import { duration } from '../motion/motion'

const SHEET_TOP_GAP = 16

/** The minimum distance of a sheet's top edge from the top of the window, or undefined for none. */
export function sheetTopLimit(window: {
  platform: string
  safeTop: number
  statusBarHeight?: number | null
}): number | undefined {
  const { platform, safeTop, statusBarHeight } = window
  return platform === 'android'
    ? Math.max(safeTop, statusBarHeight ?? 0) + SHEET_TOP_GAP
    : undefined
}

export function keyboardClosesWithSheet(keyboard: {
  upWhenOpened: boolean
  upNow: boolean
}): boolean {
  return keyboard.upNow && !keyboard.upWhenOpened
}

/** How long a sheet fades out before it closes. Without reduced motion, it slides down instead. */
export function sheetFadeDelayMs({ reduced }: { reduced: boolean }): number {
  return reduced ? duration.fadeOut : 0
}

/** Keeps part of the screen visible above the sheet on most phones. */
const MAX_HEIGHT = 680

export function sheetMaxHeight(room: number): number {
  return Math.min(MAX_HEIGHT, room - SHEET_TOP_GAP)
}
