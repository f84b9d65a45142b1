import { cutText } from '../ids/cutText'
import { stripInlineMarkdown } from '../note-text/plainWords'

export const TASK_NAME_MAX_LENGTH = 120

/** The name of a task that has to be made from words of which nothing remains. */
export const TASK_NAME_FALLBACK = 'Task'

/** The look-behind keeps long runs of colons from being tried from each of them. */
export const CLOSING_COLONS = /(?<!:):+$/

const LEADING_MARKERS =
  /^(?:#{1,6}(?:\s+|$)|>\s?|[-*•·](?:\s+|$)|\d{1,3}[.)]\s+|\[[ xX]\]\s*|[☐☑✓✔]\s*)+/

/** The words of a line as a task name, without markers and markup; null when none remain. */
export function cleanTaskName(text: string): string | null {
  const name = stripInlineMarkdown(text.replace(LEADING_MARKERS, ''))
    .replace(/^\*{1,3}\s*/, '')
    .trimEnd()
    .replace(/\*{1,3}$/, '')
    .replace(LEADING_MARKERS, '')
    .trimEnd()
    .replace(CLOSING_COLONS, '')
    .replace(/\s+/g, ' ')
    .trim()
  return name || null
}

/** The words of a line as a task name, cut to the length that a task can hold. */
export function checklistTaskName(text: string): string | null {
  return cutTaskName(cleanTaskName(text.trim()) ?? '') || null
}

export function cutTaskName(name: string): string {
  return cutText(name, TASK_NAME_MAX_LENGTH).trim()
}
