/** The number of the page that contains this offset. Null if the offset is -1 or there are no pages. */
export function pageAt(pageStarts: readonly number[], offset: number): number | null {
  return pageStarts.filter((start) => start <= offset).length || null
}
