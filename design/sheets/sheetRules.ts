import { duration } from '../motion/motion'

/** Kept free on Android between the status bar and a sheet. */
const SHEET_TOP_GAP = 16

/** How far up the sheet's top edge may reach, in points from the top of the window. */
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

/** A keyboard that came up while the sheet was open leaves with it. */
export function keyboardGoesWithSheet(keyboard: {
  upWhenOpened: boolean
  upNow: boolean
}): boolean {
  return keyboard.upNow && !keyboard.upWhenOpened
}

/** With reduced motion a sheet fades out in place of sliding away. */
export function sheetFadeDelayMs({ reduced }: { reduced: boolean }): number {
  return reduced ? duration.fadeOut : 0
}

/** On most phones this leaves the screen behind in sight. */
const MAX_HEIGHT = 680

/** How high a sheet may grow with its body, of the room that the screen has for it. */
export function sheetMaxHeight(room: number): number {
  return Math.min(MAX_HEIGHT, room - SHEET_TOP_GAP)
}
