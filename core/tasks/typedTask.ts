/**
 * A "typed task" is a note with a single line that consists only of its task's words, including when the task
 * repeats. Tasks without words in the note, such as a former subtask, don't change this.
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

/** The same characters as in `typedTaskSql`. JavaScript's `trim` removes more. */
const BLANKS = ' \t\n\r'

function trimmed(text: string): string {
  let start = 0
  let end = text.length
  while (start < end && BLANKS.includes(text.charAt(start))) start += 1
  while (end > start && BLANKS.includes(text.charAt(end - 1))) end -= 1
  return text.slice(start, end)
}
