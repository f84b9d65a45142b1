/**
 * Stored note text may hold white space as "&#32;" or "&#9;". A query with one of these characters
 * can find those instead of words, so its hits have to be checked against the text as it is read.
 */
export function couldMatchInsideReference(query: string): boolean {
  return /[&#329;]/.test(query)
}
