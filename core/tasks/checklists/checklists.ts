import { markdownFirstMeaningfulLine } from '../../note-text/preview'
import { checklistTaskName, taskNameOfWords } from '../taskName'
import { type BoxLine, boxLinesOf, mayContainCheckbox, readBoxLine } from './boxLine'
import { type ChecklistHeading, readHeading } from './checklistHeading'
import { codeLinesOf } from './codeLines'
import { linesOf } from './textLines'

/** Checkbox lines of a note that belong together. Lines without words are ignored. */
export type Checklist = { heading: ChecklistHeading | null; name: string; lines: BoxLine[] }

export const CHECKLIST_NAME_FALLBACK = 'Checklist'

/**
 * A line without letters, numbers or emoji, such as "=====". Doesn't match "|---|", because without
 * that line, a table wouldn't be recognized.
 */
const DRAWN_LINE = /^(?=.*\S)[^\p{L}\p{N}\p{Extended_Pictographic}|]+$/u

/** Lines under the same heading form one checklist, and so do all lines without a heading. */
export function parseChecklists(content: string, title?: string | null): Checklist[] {
  if (!mayContainCheckbox(content)) return []
  const checklists = new Map<ChecklistHeading | null, Checklist>()
  let section: ChecklistHeading | null = null
  let block: ChecklistHeading | null = null
  /** The heading of the current checklist; undefined between checklists. */
  let current: ChecklistHeading | null | undefined

  const code = codeLinesOf(content)
  for (const line of linesOf(content)) {
    if (line.text.trim() === '') continue
    const isCode = code.has(line.start)
    const boxLine = isCode ? null : readBoxLine(line)
    if (!boxLine) {
      current = undefined
      const found = isCode ? null : readHeading(line)
      if (found?.strength === 'section') section = found.heading
      block = found?.strength === 'block' ? found.heading : null
      continue
    }
    if (current === undefined) current = block ?? section
    block = null
    if (boxLine.words === '') continue

    const checklist = checklists.get(current)
    if (checklist) checklist.lines.push(boxLine)
    else {
      const name = current
        ? (checklistTaskName(current.words) ?? CHECKLIST_NAME_FALLBACK)
        : checklistNameFromTitle(title, content)
      checklists.set(current, { heading: current, name, lines: [boxLine] })
    }
  }
  return [...checklists.values()]
}

/** The name of a checklist without a heading: the note's title, otherwise the first words above the list. */
export function checklistNameFromTitle(title: string | null | undefined, content: string): string {
  return (
    (title && checklistTaskName(title)) || nameFromWordsAbove(content) || CHECKLIST_NAME_FALLBACK
  )
}

function nameFromWordsAbove(content: string): string | null {
  const above = content.slice(0, boxLinesOf(content)[0]?.lineStart)
  const code = codeLinesOf(content)
  const worded = linesOf(above).filter(
    ({ start, text }) => !code.has(start) && !DRAWN_LINE.test(text),
  )
  return taskNameOfWords(markdownFirstMeaningfulLine(worded.map(({ text }) => text).join('\n')))
}
