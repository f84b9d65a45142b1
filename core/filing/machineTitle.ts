import { collapseWhitespace } from '../ids/textFolding'
import { cutText } from '../values/cutText'

const MAX_TITLE_LENGTH = 80

const CONNECTORS = /(?<=^|\s)(?:and|or|vs|the|an?|of|to|in|on|for|with|at|by|from)$/i
const JOINING_SIGNS = /[:;,\-–—/&]+$/

/** Null if a model's title says nothing, such as "None". */
export function repairTitle(title: string | null): string | null {
  const text = collapseWhitespace(title ?? '')
  if (/^(?:null|NULL|None)?$/.test(text)) return null
  if (text.length <= MAX_TITLE_LENGTH) return text
  return truncateTitle(text) || null
}

function truncateTitle(text: string): string {
  const start = cutText(text, MAX_TITLE_LENGTH)
  if (/\s/.test(text.charAt(MAX_TITLE_LENGTH))) return withoutLooseEnd(start)
  const lastSpace = /\s+\S*$/.exec(start)?.index ?? 0
  // Cuts within a word if the last space is in the first half, so that most of the text is kept.
  if (lastSpace < MAX_TITLE_LENGTH / 2) return start.trimEnd()
  return withoutLooseEnd(start.slice(0, lastSpace))
}

/** "Soup with lentils and" becomes "Soup with lentils". */
function withoutLooseEnd(text: string): string {
  const trimmed = text.trimEnd()
  const shorter = trimmed.replace(JOINING_SIGNS, '').trimEnd().replace(CONNECTORS, '').trimEnd()
  return shorter === trimmed ? trimmed : withoutLooseEnd(shorter)
}
