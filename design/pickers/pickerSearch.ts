/** A picker with more rows than this can be searched. */
export const SEARCH_FIELD_ROW_THRESHOLD = 12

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
