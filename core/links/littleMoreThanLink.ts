import { addressRanges } from './addressesInText'
import { addressKey } from './webAddress'

const MAX_OTHER_TEXT_LENGTH = 200

/** Whether a note is there for its link: beside it, and the name it was given, stand only a few words. */
export function littleMoreThanLink(text: string, link: string): boolean {
  const key = addressKey(link)
  // Phones and older browsers can only go through what a generator gives.
  const found = [...addressRanges(text)].find(
    ({ start, end }) => addressKey(text.slice(start, end)) === key,
  )
  if (!found) return text.trim().length <= MAX_OTHER_TEXT_LENGTH
  const before = text.slice(0, found.start).replace(/\[(?:\\.|[^\]\\\n])*\]\(<?$/, '')
  const after = text.slice(found.end).replace(/^>?\)/, '')
  return before.trim().length + after.trim().length <= MAX_OTHER_TEXT_LENGTH
}
