import { duration } from '../motion/motion'

/** Kept free on Android between the status bar and a sheet. */
const SHEET_TOP_GAP = 16

/** What of an open sheet answers the person. A closing one answers nothing. */
export function sheetLayer(sheet: { visible: boolean; closing: boolean; canDismiss: boolean }) {
  if (!sheet.visible || sheet.closing)
    return {
      open: false,
      backdropPress: 'none',
      backdropAccessible: false,
      backdropRole: null,
      bodyReachable: false,
      keyboardBlurBehavior: 'none',
    } as const
  return {
    open: true,
    backdropPress: sheet.canDismiss ? 'close' : 'none',
    backdropAccessible: sheet.canDismiss,
    backdropRole: 'button',
    bodyReachable: true,
    keyboardBlurBehavior: 'restore',
  } as const
}

export type SheetLayer = ReturnType<typeof sheetLayer>

type SheetBackAnswer = 'not_mine' | 'swallow' | 'close'

/** What the back button does. */
export function sheetBackAnswer(sheet: { open: boolean; canDismiss: boolean }): SheetBackAnswer {
  if (!sheet.open) return 'not_mine'
  return sheet.canDismiss ? 'close' : 'swallow'
}

type SheetSwipeBlock = 'closing' | 'not_dismissable' | 'busy' | 'not_draggable'

/** Why the sheet can't be swiped away; an empty list allows it. */
export function sheetSwipeBlocks(state: {
  visible: boolean
  closing: boolean
  dismissable: boolean
  busy: boolean
  draggable: boolean
}): SheetSwipeBlock[] {
  if (!state.visible) return []
  const blocks: SheetSwipeBlock[] = []
  if (state.closing) blocks.push('closing')
  if (!state.dismissable) blocks.push('not_dismissable')
  if (state.busy) blocks.push('busy')
  if (!state.draggable) blocks.push('not_draggable')
  return blocks
}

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
