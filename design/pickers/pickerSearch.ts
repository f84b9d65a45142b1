export const MAX_ROWS_WITHOUT_SEARCH = 12

export function fendlePickerShowsSearch(rowCount: number): boolean {
  return rowCount > MAX_ROWS_WITHOUT_SEARCH
}

export function noFendleMatchLine(query: string): string {
  return `No fendle called “${query.trim()}”`
}
