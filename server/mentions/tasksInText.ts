import { isChecklistLine } from '@fendles/core/tasks/checklists/boxLine'
import { codeLinesOf } from '@fendles/core/tasks/checklists/codeLines'
import { linesOf } from '@fendles/core/tasks/checklists/textLines'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'

const MARKERS = /^(?:\s|[-*+•>]\s|\d{1,3}[.)]\s|#{1,6}\s|\*\*|__)*/
/** "To do" needs a colon or dash, because it can also begin a sentence. */
const SAYS_TODO = /^to[- ]?do(?:\*\*|__)?\s?[:–—](?:\*\*|__)?\s*/i
const BARE_TODO = /^todo\s+(?!lists?\b)/i
/**
 * People who use these languages may begin a sentence with "todo", which is Spanish and Portuguese for "all". So it
 * needs a colon or dash too.
 */
const MEANS_ALL = /^(?:ca|es|gl|pt)\b/i

/** Further tasks in the same text are ignored, so that a long document doesn't flood the task lists. */
export const MAX_TASKS = 50

/** Finds the text after each "todo" at the beginning of a line. */
export function tasksInText(text: string, locale: string | null): CharRange[] {
  if (!/to[- ]?do/i.test(text)) return []
  const mayBeBare = !MEANS_ALL.test(locale ?? '')
  const code = codeLinesOf(text)
  const found: CharRange[] = []
  for (const line of linesOf(text)) {
    if (found.length === MAX_TASKS) break
    if (code.has(line.start) || isChecklistLine(line.text)) continue
    const from = MARKERS.exec(line.text)?.[0].length ?? 0
    const rest = line.text.slice(from)
    const todo = SAYS_TODO.exec(rest) ?? (mayBeBare ? BARE_TODO.exec(rest) : null)
    if (!todo) continue
    const start = from + todo[0].length
    const end = line.text.trimEnd().length
    if (/[\p{L}\p{N}]/u.test(line.text.slice(start, end))) {
      found.push({ start: line.start + start, end: line.start + end })
    }
  }
  return found
}
