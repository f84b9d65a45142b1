/**
 * A typed task is a note of one line that is exactly the words of its only task, however often that
 * one came again. A task without words there, such as a subtask that became one, leaves it so.
 */
export function isTypedTaskNote(
  { content }: { content: string },
  taskLinks: readonly { anchorText: string | null; cameAgain: boolean }[],
): boolean {
  const [only, ...others] = taskLinks.filter(
    ({ anchorText, cameAgain }) => anchorText !== null && !cameAgain,
  )
  const isOnlyTask = others.length === 0 && only?.anchorText === trimmed(content)
  return isOnlyTask && couldBeTypedTaskNote(content)
}

function couldBeTypedTaskNote(text: string): boolean {
  return /^[^\n\r]+$/.test(trimmed(text))
}

/** The same characters as in `typedTaskSql`: fewer than JavaScript's own trim takes. */
const BLANKS = ' \t\n\r'

function trimmed(text: string): string {
  let start = 0
  let end = text.length
  while (start < end && BLANKS.includes(text.charAt(start))) start += 1
  while (end > start && BLANKS.includes(text.charAt(end - 1))) end -= 1
  return text.slice(start, end)
}
