import { addressRanges } from './addressesInText'
import { addressKey } from './webAddress'

const MAX_OTHER_TEXT_LENGTH = 200

/**
 * Whether a text contains hardly anything besides the link. The link's title, as in "[title](…)",
 * doesn't count as other text.
 */
export function littleMoreThanLink(text: string, link: string): boolean {
  const key = addressKey(link)
  // `find` on the generator itself isn't available on phones and older browsers.
  const found = [...addressRanges(text)].find(
    ({ start, end }) => addressKey(text.slice(start, end)) === key,
  )
  if (!found) return text.trim().length <= MAX_OTHER_TEXT_LENGTH
  const before = text.slice(0, found.start).replace(/\[(?:\\.|[^\]\\\n])*\]\(<?$/, '')
  const after = text.slice(found.end).replace(/^>?\)/, '')
  return before.trim().length + after.trim().length <= MAX_OTHER_TEXT_LENGTH
}
