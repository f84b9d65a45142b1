import { addressesInText } from './addressesInText'
import { MAX_ADDRESS_LENGTH } from './webAddress'

export function linkForNote(note: {
  sourceUrl?: string | null
  content?: string | null
}): string | null {
  const sourceUrl = note.sourceUrl?.trim()
  if (sourceUrl) return sourceUrl
  const [first] = addressesInText(note.content ?? '')
  return first && first.length <= MAX_ADDRESS_LENGTH ? first : null
}
