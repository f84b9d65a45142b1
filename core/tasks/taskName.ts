import { collapseWhitespace } from '../ids/textFolding'
import { stripInlineMarkdown } from '../note-text/plainText'
import { TYPED_MARKER, TYPED_QUOTE_SIGN } from '../note-text/typedStarts'
import { cutText } from '../values/cutText'

const TASK_NAME_MAX_LENGTH = 120

/** The name of a task that has to be made from words of which nothing remains. */
export const TASK_NAME_FALLBACK = 'Task'

/** The look-behind keeps long runs of colons from being tried from each of them. */
export const CLOSING_COLONS = /(?<!:):+$/

const BOX = /^(?:\[[ xX]\]|[☐☑✓✔])\s*/
const MARKER = /^(?:#{1,6}(?:\s+|$)|>+\s?|[-*•·](?:\s+|$)|\d{1,3}[.)]\s+)/

/** The words of a line as a task name, without markers and markup; null when none remain. */
export function cleanTaskName(text: string): string | null {
  const words = stripInlineMarkdown(withoutMarkers(text))
    .replace(/^\*{1,3}\s*/, '')
    .trimEnd()
    .replace(/\*{1,3}$/, '')
  return tidyName(words) || null
}

/** The words of a line as a task name, cut to the length that a task can hold. */
export function checklistTaskName(text: string): string | null {
  return cutTaskName(cleanTaskName(text.trim()) ?? '') || null
}

/** All that somebody typed as a task, without a box or another marker before it; null without words. */
export function typedTaskWords(text: string): string | null {
  return collapseWhitespace(withoutMarkers(text.trim())) || null
}

/** The task name of words that already are without markup. */
export function taskNameOfWords(words: string): string | null {
  return cutTaskName(tidyName(words)) || null
}

export function cutTaskName(name: string): string {
  return cutText(name, TASK_NAME_MAX_LENGTH).trim()
}

function tidyName(words: string): string {
  return withoutMarkers(words).trimEnd().replace(CLOSING_COLONS, '').replace(/\s+/g, ' ').trim()
}

/** Takes off what makes the line an item, a heading or a box, but not the "12." of "12. June". */
function withoutMarkers(line: string): string {
  let rest = line
  for (;;) {
    const marker = (BOX.exec(rest) ?? MARKER.exec(rest))?.[0]
    if (!marker) return rest
    const after = rest.slice(marker.length)
    const isTyped = TYPED_MARKER.test(rest) || TYPED_QUOTE_SIGN.test(rest)
    if (isTyped && !BOX.test(after)) return rest
    rest = after
  }
}
