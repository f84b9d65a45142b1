import { PICKER_ROW_HEIGHT } from './pickerRowMetrics'

/** A picker with more rows than this can be searched. */
export const SEARCH_FIELD_ROW_THRESHOLD = 12

const PICKER_NAME_LINE_HEIGHT = 20

export function fendlePickerShowsSearch(rowCount: number): boolean {
  return rowCount > SEARCH_FIELD_ROW_THRESHOLD
}

/** The row that removes the filter is no result of a search. */
export function fendlePickerShowsAllRow(hasAllRow: boolean, query: string): boolean {
  return hasAllRow && query.trim() === ''
}

export function noFendleMatchLine(query: string): string {
  return `No fendle called “${query.trim()}”`
}

export function pickerRowHeight(fontScale: number): number {
  const scale = Number.isFinite(fontScale) && fontScale > 1 ? fontScale : 1
  return Math.ceil(PICKER_ROW_HEIGHT + PICKER_NAME_LINE_HEIGHT * (scale - 1))
}

/** A sheet keeps room for one row, in which it can say that there are none. */
export function fendlePickerSheetHeight(sheet: {
  /** What lies above the rows: the grabber and the header. */
  topChrome: number
  showsSearch: boolean
  searchHeight: number
  rowCount: number
  rowHeight: number
  bottomPad: number
  bottomInset: number
  maxHeight: number
}): number {
  const rows = Math.max(1, sheet.rowCount) * sheet.rowHeight
  const search = sheet.showsSearch ? sheet.searchHeight : 0
  const height = sheet.topChrome + search + rows + sheet.bottomPad + sheet.bottomInset
  return Math.round(Math.min(height, sheet.maxHeight))
}
