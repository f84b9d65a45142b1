import { collapseWhitespace } from '../ids/textFolding'
import { stripInlineMarkdown } from '../note-text/plainText'
import { beginsWithSign, TYPED_NUMBER, TYPED_QUOTE_MARKER } from '../note-text/typedStarts'
import { cutText } from '../values/cutText'

const TASK_NAME_MAX_LENGTH = 120

/** The name of a task if its text contains no usable words. */
export const TASK_NAME_FALLBACK = 'Task'

/** The lookbehind avoids quadratic time on long runs of colons. */
export const CLOSING_COLONS = /(?<!:):+$/

const BOX = /^(?:\[[ xX]\]|[☐☑✓✔])\s*/
const MARKER = /^(?:#{1,6}(?:\s+|$)|>+\s?|[-*•·](?:\s+|$)|\d{1,3}[.)]\s+)/

/** Turns a line into a task name, without formatting. Null if nothing is left. */
export function cleanTaskName(text: string): string | null {
  const words = stripInlineMarkdown(withoutMarkers(text))
    .replace(/^\*{1,3}\s*/, '')
    .trimEnd()
    .replace(/\*{1,3}$/, '')
  return tidyName(words) || null
}

export function checklistTaskName(text: string): string | null {
  return cutTaskName(cleanTaskName(text.trim()) ?? '') || null
}

/** What somebody typed, without list markers. Unlike a name, it keeps its formatting and full length. */
export function typedTaskText(text: string): string | null {
  return collapseWhitespace(withoutMarkers(text.trim())) || null
}

/** Turns plain text into a task name. */
export function taskNameOfWords(words: string): string | null {
  return cutTaskName(tidyName(words)) || null
}

export function cutTaskName(name: string): string {
  return cutText(name, TASK_NAME_MAX_LENGTH).trim()
}

function tidyName(words: string): string {
  return withoutMarkers(words).trimEnd().replace(CLOSING_COLONS, '').replace(/\s+/g, ' ').trim()
}

/**
 * Removes list, heading and checkbox markers, except those that may be part of the text, as in "12. June" or "- 5 °C".
 */
function withoutMarkers(line: string): string {
  let rest = line
  for (;;) {
    const marker = (BOX.exec(rest) ?? MARKER.exec(rest))?.[0]
    if (!marker) return rest
    const after = rest.slice(marker.length)
    const isTyped = TYPED_NUMBER.test(rest) || TYPED_QUOTE_MARKER.test(rest) || beginsWithSign(rest)
    if (isTyped && !BOX.test(after)) return rest
    rest = after
  }
}
