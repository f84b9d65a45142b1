import { duration } from '../motion/motion'

/** The gap between the status bar and a sheet on Android. */
const SHEET_TOP_GAP = 16

/** The highest position of a sheet's top edge, in points from the top of the window. */
export function sheetTopLimit(window: {
  platform: string
  asked?: number
  safeTop: number
  statusBarHeight?: number | null
}): number | undefined {
  const { platform, asked, safeTop, statusBarHeight } = window
  if (platform !== 'android') return asked
  return Math.max(asked ?? 0, Math.max(safeTop, statusBarHeight ?? 0) + SHEET_TOP_GAP)
}

/** A keyboard that opened while the sheet was open closes with it. */
export function keyboardGoesWithSheet(keyboard: {
  upWhenOpened: boolean
  upNow: boolean
}): boolean {
  return keyboard.upNow && !keyboard.upWhenOpened
}

/** With reduced motion, a sheet fades out instead of sliding down. */
export function sheetFadeDelayMs({ reduced }: { reduced: boolean }): number {
  return reduced ? duration.fadeOut : 0
}

/** Leaves part of the screen behind the sheet visible on most phones. */
const MAX_HEIGHT = 680

/** The maximum height of a sheet with the given available height. */
export function sheetMaxHeight(room: number): number {
  return Math.min(MAX_HEIGHT, room - SHEET_TOP_GAP)
}
