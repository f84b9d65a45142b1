// Places are points from the window's top, growing downward. All of it runs on every frame.

/** What one pulls the sheet by. */
export const SHEET_GRAB_BAND = 24
export const SHEET_CORNER_RADIUS = 24

export type SheetRoom = {
  windowHeight: number
  safeTop: number
  safeBottom: number
  /** How far the keyboard rises above the window's foot, and its way from down (0) to up (1). */
  keyboardHeight: number
  keyboardProgress: number
  /** Of the row under the words, with what it says. */
  dockHeight: number
  textHeight: number
  /** Where the words begin on the full page. */
  pageTextTop: number
}

/** What each part of the sheet does on the way from the docked sheet (0) to the page (1). */
const RAMPS = {
  dock: { from: 0, to: 0.35 },
  grab: { from: 0, to: 0.35 },
  bar: { from: 0.5, to: 1 },
  corner: { from: 0.7, to: 1 },
  ground: { from: 0, to: 1 },
}

// What runs beside the script is made in the order of the file, so here the helpers come first.

function clamp(share: number): number {
  'worklet'
  return Math.min(1, Math.max(0, share))
}

function ramp(growth: number, { from, to }: { from: number; to: number }): number {
  'worklet'
  return clamp((growth - from) / (to - from))
}

/** Below the dock is the keyboard, or what the phone keeps free at the window's foot. */
function dockBottom({ windowHeight, keyboardHeight, keyboardProgress, safeBottom }: SheetRoom) {
  'worklet'
  const seat = Math.max(0, safeBottom) * (1 - clamp(keyboardProgress))
  return Math.max(0, windowHeight - Math.max(0, keyboardHeight) - seat)
}

/** A docked sheet leaves half of the room to the screen behind it. What is left is for words. */
export function mostText(room: SheetRoom): number {
  'worklet'
  const highest = (dockBottom(room) - room.safeTop) / 2
  return Math.max(0, highest - SHEET_GRAB_BAND - room.dockHeight)
}

/** The sheet is as high as its words, as far as there is room. */
export function sheetRestTop(room: SheetRoom): number {
  'worklet'
  const text = Math.min(room.textHeight, mostText(room))
  return dockBottom(room) - room.dockHeight - text - SHEET_GRAB_BAND
}

/** Where the sheet would lie if nobody wrote. */
export function keyboardDownTop(room: SheetRoom): number {
  'worklet'
  return sheetRestTop({ ...room, keyboardHeight: 0, keyboardProgress: 0 })
}

export type SheetFrame = ReturnType<typeof sheetFrame>

/** How everything looks while the sheet's top is at `top`. */
export function sheetFrame(top: number, restTop: number, room: SheetRoom) {
  'worklet'
  const growth = restTop > 0 ? clamp(1 - top / restTop) : 1
  const dockOpacity = 1 - ramp(growth, RAMPS.dock)
  const pulledDown = Math.max(0, top - restTop)
  const dockTop = dockBottom(room) - room.dockHeight + pulledDown
  return {
    growth,
    top,
    /** The words keep their place in the page, which slides up until they begin under the band. */
    pageShift: top + (SHEET_GRAB_BAND - room.pageTextTop) * (1 - growth),
    dockTop,
    dockOpacity,
    /** Words and dock never overlap: as the dock fades, the words come down to the window's foot. */
    coveredFrom: dockTop + (room.windowHeight - dockTop) * (1 - dockOpacity),
    grabOpacity: 1 - ramp(growth, RAMPS.grab),
    barOpacity: ramp(growth, RAMPS.bar),
    groundOpacity: ramp(growth, RAMPS.ground),
    cornerRadius: SHEET_CORNER_RADIUS * (1 - ramp(growth, RAMPS.corner)),
  }
}
