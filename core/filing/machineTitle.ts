import { cutText } from '../values/cutText'

const CLASSIFY_TITLE_MAX_LENGTH = 80

const CONNECTORS = /(?<=^|\s)(?:and|or|vs|the|an?|of|to|in|on|for|with|at|by|from)$/i
const JOINING_SIGNS = /[:;,\-–—/&]+$/

/** A title as a model gave it, or null when it says nothing. */
export function repairTitle(title: string | null): string | null {
  const text = title?.trim() ?? ''
  if (/^(?:null|NULL|None)?$/.test(text)) return null
  if (text.length <= CLASSIFY_TITLE_MAX_LENGTH) return text
  return truncateTitle(text, CLASSIFY_TITLE_MAX_LENGTH) || null
}

/** Cuts a text that is longer than the limit so that it doesn't break off in the middle. */
function truncateTitle(text: string, limit: number): string {
  const start = cutText(text, limit)
  if (/\s/.test(text.charAt(limit))) return withoutLooseEnd(start)
  const lastSpace = /\s+\S*$/.exec(start)?.index ?? 0
  // A cut word loses less than half of the text.
  if (lastSpace < Math.floor(limit / 2)) return start.trimEnd()
  return withoutLooseEnd(start.slice(0, lastSpace))
}

/** "Soup with lentils and" goes back to "Soup with lentils". */
function withoutLooseEnd(text: string): string {
  const trimmed = text.trimEnd()
  const shorter = trimmed.replace(JOINING_SIGNS, '').trimEnd().replace(CONNECTORS, '').trimEnd()
  return shorter === trimmed ? trimmed : withoutLooseEnd(shorter)
}
