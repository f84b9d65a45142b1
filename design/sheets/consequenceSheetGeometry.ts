import { grid } from '../grid'
import { trackingPx } from '../type/typography'
import {
  FOOTER_BUTTON_HEIGHT,
  FOOTER_BUTTON_TOP_OFFSET,
  GRABBER_BAND_HEIGHT,
  SCROLL_BOTTOM_PAD,
  SHEET_MAX_HEIGHT,
  SHEET_SAFE_BOTTOM,
  type SheetLayout,
} from './sheetChrome'

export const CONSEQUENCE_HEADLINE = {
  fontSize: 20,
  lineHeight: 24,
  letterSpacing: trackingPx(20),
  topPad: 8,
  bottomPad: 14,
}

export const CONSEQUENCE_PILL_HEIGHT = FOOTER_BUTTON_HEIGHT
/** From the band's top edge, its hairline included, to the first pill. */
export const CONSEQUENCE_PILL_BAND_TOP = FOOTER_BUTTON_TOP_OFFSET
export const CONSEQUENCE_PILL_GAP = grid.gutter

/** Without a headline `headlineLines` is 0. */
export type ConsequenceParts = { headlineLines?: number; pillCount?: number }

export function headlineBlockHeight(lines = 1): number {
  if (!Number.isInteger(lines) || lines < 1)
    throw new Error(`headlineBlockHeight: lines must be an integer ≥ 1, got ${lines}`)
  const { topPad, lineHeight, bottomPad } = CONSEQUENCE_HEADLINE
  return topPad + lineHeight * lines + bottomPad
}

export function consequenceActionBandHeight(pillCount: number): number {
  if (!Number.isInteger(pillCount) || pillCount < 0)
    throw new Error(
      `consequenceActionBandHeight: pillCount must be an integer ≥ 0, got ${pillCount}`,
    )
  if (pillCount === 0) return 0
  const gaps = CONSEQUENCE_PILL_GAP * (pillCount - 1)
  return CONSEQUENCE_PILL_BAND_TOP + CONSEQUENCE_PILL_HEIGHT * pillCount + gaps
}

export function consequenceChromeHeight(parts: ConsequenceParts): number {
  const { headlineHeight, actionBandHeight } = measureParts(parts)
  const ends = GRABBER_BAND_HEIGHT + SCROLL_BOTTOM_PAD + SHEET_SAFE_BOTTOM
  return ends + headlineHeight + actionBandHeight
}

export type ConsequenceSheetLayout = SheetLayout & {
  headlineHeight: number
  actionBandHeight: number
}

export function consequenceSheetLayout(
  input: ConsequenceParts & { contentHeight: number },
): ConsequenceSheetLayout {
  const { contentHeight } = input
  if (!Number.isFinite(contentHeight) || contentHeight < 0)
    throw new Error(
      `consequenceSheetLayout: contentHeight must be a finite number ≥ 0, got ${contentHeight}`,
    )
  const { headlineHeight, actionBandHeight } = measureParts(input)
  const height = Math.min(SHEET_MAX_HEIGHT, consequenceChromeHeight(input) + contentHeight)
  const frame = GRABBER_BAND_HEIGHT + headlineHeight + actionBandHeight + SHEET_SAFE_BOTTOM
  const scrollWindowHeight = height - frame
  return {
    height,
    headlineHeight,
    actionBandHeight,
    scrollWindowHeight,
    scrolls: contentHeight + SCROLL_BOTTOM_PAD > scrollWindowHeight,
  }
}

/** Where the sheet's top edge lies on a screen of this height. */
export function consequenceSheetTopY(
  input: ConsequenceParts & { contentHeight: number },
  screenHeight: number,
): number {
  if (!Number.isFinite(screenHeight) || screenHeight <= 0)
    throw new Error(
      `consequenceSheetTopY: screenHeight must be a finite number > 0, got ${screenHeight}`,
    )
  return screenHeight - consequenceSheetLayout(input).height
}

function measureParts({ headlineLines = 0, pillCount = 0 }: ConsequenceParts) {
  return {
    headlineHeight: headlineLines === 0 ? 0 : headlineBlockHeight(headlineLines),
    actionBandHeight: consequenceActionBandHeight(pillCount),
  }
}
