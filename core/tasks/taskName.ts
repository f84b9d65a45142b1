import { stripInlineMarkdown } from '../note-text/preview'

export const TASK_NAME_MAX_LENGTH = 120

/** The name of a task that has to be made from words of which nothing remains. */
export const TASK_NAME_FALLBACK = 'Task'

const LEADING_MARKERS =
  /^(?:#{1,6}(?:\s+|$)|>\s?|[-*•·](?:\s+|$)|\d{1,3}[.)]\s+|\[[ xX]\]\s*|[☐☑✓✔]\s*)+/

/** The words of a line as a task name, without markers and markup; null when none remain. */
export function cleanTodoName(text: string): string | null {
  const name = stripInlineMarkdown(text.replace(LEADING_MARKERS, ''))
    .replace(/^\*{1,3}\s*/, '')
    .trimEnd()
    .replace(/\*{1,3}$/, '')
    .replace(LEADING_MARKERS, '')
    .trimEnd()
    .replace(/:+$/, '')
    .replace(/\s+/g, ' ')
    .trim()
  return name || null
}

/** The name cut to the length that a task can hold. */
export function checklistTaskName(text: string): string | null {
  const name = cleanTodoName(text.trim())
  // Half of a character made of two units couldn't be stored as UTF-8.
  return (
    name
      ?.slice(0, TASK_NAME_MAX_LENGTH)
      .replace(/[\uD800-\uDBFF]$/, '')
      .trim() || null
  )
}
