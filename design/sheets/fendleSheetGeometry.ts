import { PICKER_ROW_HEIGHT } from '../pickers/pickerRowMetrics'
import {
  GRABBER_BAND_HEIGHT,
  SECTION_RULE_HEIGHT,
  SHEET_FOOTER_HEIGHT,
  SHEET_HEADER_HEIGHT,
  SHEET_MAX_HEIGHT,
  SHEET_SAFE_BOTTOM,
  type SheetLayout,
} from './sheetChrome'

export const SHEET_ROW_HEIGHT = 46
export const SHEET_SECTION_LABEL_HEIGHT = 30
export const DESCRIPTION_FIELD_HEIGHT = 76
/** The row under the description that offers help with it. */
export const ASSIST_ROW_HEIGHT = 24
/** The line under the move picker that says what the move changes. */
export const CONSEQUENCE_ROW_HEIGHT = 30
/** Empty space after the content of a sheet without a footer. */
export const FENDLE_SHEET_BOTTOM_PAD = 16
/** The fields that the create and edit sheets begin with. */
const IDENTITY_BLOCK_HEIGHT = 138

export const FENDLE_SHEET_TOP_CHROME = GRABBER_BAND_HEIGHT + SHEET_HEADER_HEIGHT
export const FENDLE_SHEET_CHROME_NO_FOOTER =
  FENDLE_SHEET_TOP_CHROME + FENDLE_SHEET_BOTTOM_PAD + SHEET_SAFE_BOTTOM
export const FENDLE_SHEET_CHROME_WITH_FOOTER = FENDLE_SHEET_TOP_CHROME + SHEET_FOOTER_HEIGHT

/** What the edit sheet offers for a fendle. */
export type EditFendleRows = {
  hasAssist: boolean
  canAddSubFendle: boolean
  canDelete: boolean
  canOpenRecentChanges?: boolean
  canPin?: boolean
  canFill?: boolean
}

export function editFendleContentHeight({ hasAssist, ...actions }: EditFendleRows): number {
  const fields = newFendleContentHeight() + SHEET_SECTION_LABEL_HEIGHT + DESCRIPTION_FIELD_HEIGHT
  const assist = hasAssist ? ASSIST_ROW_HEIGHT : 0
  const actionRows = Object.values(actions).filter(Boolean).length
  const actionSection = actionRows > 0 ? SECTION_RULE_HEIGHT + actionRows * SHEET_ROW_HEIGHT : 0
  return fields + assist + actionSection
}

export function newFendleContentHeight(): number {
  return IDENTITY_BLOCK_HEIGHT + SECTION_RULE_HEIGHT
}

/** Without any changes, one row says so. */
export function recentChangesContentHeight(count: number): number {
  return SHEET_ROW_HEIGHT * Math.max(1, count)
}

export function movePickerContentHeight(rowCount: number, showsConsequence: boolean): number {
  if (!Number.isInteger(rowCount) || rowCount < 1)
    throw new Error(`movePickerContentHeight: rowCount must be an integer ≥ 1, got ${rowCount}`)
  return rowCount * PICKER_ROW_HEIGHT + (showsConsequence ? CONSEQUENCE_ROW_HEIGHT : 0)
}

export function fendleSheetChromeHeight(hasFooter: boolean): number {
  return hasFooter ? FENDLE_SHEET_CHROME_WITH_FOOTER : FENDLE_SHEET_CHROME_NO_FOOTER
}

export function fendleSheetHeight(contentHeight: number, hasFooter: boolean): number {
  if (!Number.isFinite(contentHeight) || contentHeight < 0)
    throw new Error(`fendleSheetHeight: contentHeight must be ≥ 0, got ${contentHeight}`)
  return Math.min(SHEET_MAX_HEIGHT, fendleSheetChromeHeight(hasFooter) + contentHeight)
}

/** Where the sheet's top edge lies on a screen of this height. */
export function fendleSheetTopY(
  contentHeight: number,
  hasFooter: boolean,
  screenHeight: number,
): number {
  if (!Number.isFinite(screenHeight) || screenHeight <= 0)
    throw new Error(`fendleSheetTopY: screenHeight must be > 0, got ${screenHeight}`)
  return screenHeight - fendleSheetHeight(contentHeight, hasFooter)
}

export function fendleSheetLayout(contentHeight: number, hasFooter: boolean): SheetLayout {
  const height = fendleSheetHeight(contentHeight, hasFooter)
  const bottom = hasFooter ? SHEET_FOOTER_HEIGHT : SHEET_SAFE_BOTTOM
  const scrollWindowHeight = height - FENDLE_SHEET_TOP_CHROME - bottom
  const content = contentHeight + (hasFooter ? 0 : FENDLE_SHEET_BOTTOM_PAD)
  return { height, scrollWindowHeight, scrolls: content > scrollWindowHeight }
}

export function createFendleFooterState(name: string) {
  return { label: 'Create fendle', enabled: name.trim() !== '' }
}

/** Parents by id; null stands for the top level. */
export function moveFendleFooterState(selected: string | null, current: string | null) {
  return { label: 'Move', enabled: selected !== current }
}
