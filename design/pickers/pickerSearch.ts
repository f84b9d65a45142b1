export const MAX_ROWS_WITHOUT_SEARCH = 12

export function fendlePickerShowsSearch(rowCount: number): boolean {
  return rowCount > MAX_ROWS_WITHOUT_SEARCH
}

/** "All fendles", the row that removes the filter, is hidden during a search. */
export function fendlePickerShowsAllRow(hasAllRow: boolean, query: string): boolean {
  return hasAllRow && query.trim() === ''
}

export function noFendleMatchLine(query: string): string {
  return `No fendle called “${query.trim()}”`
}
