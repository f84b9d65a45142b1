import { readWhitespaceReferences } from '../note-text/reading/whiteSpaceReferences'

/** How a note's stored text refers to its files and to other notes. People don't see these addresses. */
const OWN_ADDRESS = /fendles:\/\/(?:attachment|note)\/[\w%-]+/g
const ADDRESS_PREFIXES = ['fendles://attachment/', 'fendles://note/']
const PART_OF_ID = /^[\da-f-]+$/

export function visibleNoteText(text: string): string {
  return readWhitespaceReferences(text).replace(OWN_ADDRESS, ' ')
}

/** Whether a query could match hidden text, so that its results have to be checked. */
export function couldMatchHiddenText(query: string): boolean {
  if (query === '') return false
  const text = query.toLowerCase()
  const isPartOfAddress =
    PART_OF_ID.test(text) || ADDRESS_PREFIXES.some((address) => address.includes(text))
  // The characters of white space references such as "&#32;" and "&#9;".
  return isPartOfAddress || /[&#329;]/.test(text)
}
