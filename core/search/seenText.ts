import { readWhitespaceReferences } from '../note-text/reading/whiteSpaceReferences'

/** Files and linked notes appear in a note's text by their addresses. */
const OWN_ADDRESS = /fendles:\/\/(?:attachment|note)\/[\w%-]+/g
const BEGINNINGS = ['fendles://attachment/', 'fendles://note/']
const PART_OF_ID = /^[\da-f-]+$/

/** The visible part of a note's stored text. White space may be stored as "&#32;". */
export function seenText(text: string): string {
  return readWhitespaceReferences(text).replace(OWN_ADDRESS, ' ')
}

/** Whether a query could match hidden text, so that its results have to be checked. */
export function couldMatchUnseen(query: string): boolean {
  if (query === '') return false
  const text = query.toLowerCase()
  const isOfAddress = PART_OF_ID.test(text) || BEGINNINGS.some((address) => address.includes(text))
  return isOfAddress || /[&#329;]/.test(text)
}
