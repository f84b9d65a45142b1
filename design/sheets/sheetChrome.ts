import { count } from '@fendles/core/wording/count'
import { radius, size } from '../tokens'

/** Room for the phone's home indicator. */
export const SHEET_SAFE_BOTTOM = 34
/** One cap for every phone: on the smallest it still leaves the screen behind in sight. */
export const SHEET_MAX_HEIGHT = 600
/** On a wide screen a sheet stands in the middle. */
export const SHEET_MAX_WIDTH = 600
export const SHEET_TOP_RADIUS = radius.xl

export const GRABBER_BAND_HEIGHT = 20
export const GRABBER_TOP_OFFSET = 8
export const GRABBER_WIDTH = size.grabberWidth
export const GRABBER_HEIGHT = size.grabberHeight

export const SHEET_HEADER_HEIGHT = 56
/** Empty space after the content. */
export const SCROLL_BOTTOM_PAD = 16

export const FOOTER_BUTTON_TOP_OFFSET = 12
export const FOOTER_BUTTON_HEIGHT = size.button
export const SHEET_FOOTER_HEIGHT =
  FOOTER_BUTTON_TOP_OFFSET + FOOTER_BUTTON_HEIGHT + SHEET_SAFE_BOTTOM

/** Above and below the line between two sections. */
export const SECTION_RULE_GAP = 12
export const SECTION_RULE_HEIGHT = 2 * SECTION_RULE_GAP + 1

export type SheetLayout = { height: number; scrollWindowHeight: number; scrolls: boolean }

/** The height of a sheet with a header, and whether its body has to scroll. */
export function sheetLayout(contentHeight: number, hasFooter: boolean): SheetLayout {
  if (!Number.isFinite(contentHeight) || contentHeight < 0)
    throw new Error(`sheetLayout: contentHeight must be ≥ 0, got ${contentHeight}`)
  const chrome = SHEET_HEADER_HEIGHT + (hasFooter ? SHEET_FOOTER_HEIGHT : SHEET_SAFE_BOTTOM)
  const content = contentHeight + SCROLL_BOTTOM_PAD
  const height = Math.min(SHEET_MAX_HEIGHT, chrome + content)
  const scrollWindowHeight = height - chrome
  return { height, scrollWindowHeight, scrolls: content > scrollWindowHeight }
}

/** Sections one under another, with a rule between each two. */
export function sectionStackHeight(heights: readonly number[]): number {
  const rules = Math.max(heights.length - 1, 0) * SECTION_RULE_HEIGHT
  return heights.reduce((sum, height) => sum + height, rules)
}

/** The button that closes a filter sheet says how many things are left to see. */
export function footerButtonState(resultCount: number): { label: string; enabled: boolean } {
  if (resultCount === 0) return { label: 'No items', enabled: false }
  return { label: `Show ${count(resultCount, 'item')}`, enabled: true }
}
