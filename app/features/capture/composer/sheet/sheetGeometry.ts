// Positions are in points from the top of the window. Most of these functions run on every frame.

/** The height of the handle for pulling the sheet. */
export const SHEET_GRAB_BAND = 24
export const SHEET_CORNER_RADIUS = 24
/** The text gets at least this height if there is room, so that the sheet doesn't grow with the first lines. */
export const MIN_TEXT_HEIGHT = 96

export type SheetRoom = {
  windowHeight: number
  safeTop: number
  safeBottom: number
  keyboardHeight: number
  /** From 0 (hidden) to 1 (open). */
  keyboardProgress: number
  /** The height of the buttons, files and messages below the text. */
  dockHeight: number
  textHeight: number
  pageTextTop: number
}

/** Each part changes between these values of `growth`: 0 is the docked sheet, 1 the full page. */
const RAMPS = {
  dock: { from: 0, to: 0.35 },
  grab: { from: 0, to: 0.35 },
  bar: { from: 0.5, to: 1 },
  corner: { from: 0.7, to: 1 },
  ground: { from: 0, to: 1 },
}

// Worklets must be declared below the functions that they call.

function clamp(value: number): number {
  'worklet'
  return Math.min(1, Math.max(0, value))
}

function ramp(growth: number, { from, to }: { from: number; to: number }): number {
  'worklet'
  return clamp((growth - from) / (to - from))
}

function dockBottom({ windowHeight, keyboardHeight, keyboardProgress, safeBottom }: SheetRoom) {
  'worklet'
  const safeArea = Math.max(0, safeBottom) * (1 - clamp(keyboardProgress))
  return Math.max(0, windowHeight - Math.max(0, keyboardHeight) - safeArea)
}

/**
 * The maximum height of the text in a docked sheet. The sheet leaves half of the free space to the screen behind it,
 * unless the text would then be too low to read, as on small phones with an open keyboard.
 */
export function maxTextHeight(room: SheetRoom): number {
  'worklet'
  const free = dockBottom(room) - room.safeTop
  const others = SHEET_GRAB_BAND + room.dockHeight
  return Math.max(0, Math.min(free - others, Math.max(free / 2 - others, MIN_TEXT_HEIGHT)))
}

/** The top edge of the docked sheet. */
export function sheetRestTop(room: SheetRoom): number {
  'worklet'
  const text = Math.min(room.textHeight, maxTextHeight(room))
  return dockBottom(room) - room.dockHeight - text - SHEET_GRAB_BAND
}

export function keyboardDownTop(room: SheetRoom): number {
  'worklet'
  return sheetRestTop({ ...room, keyboardHeight: 0, keyboardProgress: 0 })
}

export type SheetFrame = ReturnType<typeof sheetFrame>

export function sheetFrame(top: number, restTop: number, room: SheetRoom) {
  'worklet'
  const growth = restTop > 0 ? clamp(1 - top / restTop) : 1
  const dockOpacity = 1 - ramp(growth, RAMPS.dock)
  const pulledDown = Math.max(0, top - restTop)
  const dockTop = dockBottom(room) - room.dockHeight + pulledDown
  return {
    growth,
    top,
    /** The whole page is moved, so that its text begins below the handle. */
    pageShift: top + (SHEET_GRAB_BAND - room.pageTextTop) * (1 - growth),
    dockTop,
    dockOpacity,
    /**
     * The text is hidden below this position. That is `dockTop` in the docked sheet, and the bottom
     * of the window on the full page.
     */
    coveredFrom: dockTop + (room.windowHeight - dockTop) * (1 - dockOpacity),
    grabOpacity: 1 - ramp(growth, RAMPS.grab),
    barOpacity: ramp(growth, RAMPS.bar),
    groundOpacity: ramp(growth, RAMPS.ground),
    cornerRadius: SHEET_CORNER_RADIUS * (1 - ramp(growth, RAMPS.corner)),
  }
}
