import { addressRanges } from './addressesInText'
import { addressKey } from './webAddress'

const MAX_OTHER_TEXT_LENGTH = 200

/**
 * Whether a text contains hardly anything besides the link. The link's title, as in "[title](…)",
 * doesn't count as other text.
 */
export function littleMoreThanLink(text: string, link: string): boolean {
  const found = findLink(text, link)
  if (!found) return text.trim().length <= MAX_OTHER_TEXT_LENGTH
  const before = text.slice(0, found.start).replace(/\[(?:\\.|[^\]\\\n])*\]\(<?$/, '')
  const after = text.slice(found.end).replace(/^>?\)/, '')
  return before.trim().length + after.trim().length <= MAX_OTHER_TEXT_LENGTH
}

/** Parses no addresses if the link is in the text as it is, because the app calls this for all notes with links. */
function findLink(text: string, link: string): { start: number; end: number } | null {
  let key: string | null = null
  for (const range of addressRanges(text)) {
    const address = text.slice(range.start, range.end)
    if (address === link) return range
    key ??= addressKey(link)
    if (addressKey(address) === key) return range
  }
  return null
}
