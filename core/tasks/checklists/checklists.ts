import { markdownFirstMeaningfulLine } from '../../note-text/preview'
import { checklistTaskName, taskNameOfWords } from '../taskName'
import { type BoxLine, boxLinesOf, couldHoldBox, readBoxLine } from './boxLine'
import { type ChecklistHeading, readHeading } from './checklistHeading'
import { codeLinesOf } from './codeLines'
import { linesOf } from './textLines'

/** The checkbox lines of a note that belong together. Lines without words are left out. */
export type Checklist = { heading: ChecklistHeading | null; name: string; lines: BoxLine[] }

export const CHECKLIST_NAME_FALLBACK = 'Checklist'

/** A divider, or one that somebody drew, such as "=====". The line in a table has strokes. */
const DRAWN_LINE = /^(?=.*\S)[^\p{L}\p{N}\p{Extended_Pictographic}|]+$/u

/**
 * Lines under one heading form one checklist, and so do all lines without a heading,
 * wherever they stand.
 */
export function parseChecklists(content: string, title?: string | null): Checklist[] {
  if (!couldHoldBox(content)) return []
  const checklists = new Map<ChecklistHeading | null, Checklist>()
  let section: ChecklistHeading | null = null
  let block: ChecklistHeading | null = null
  /** The heading of the box lines being read; undefined between them. */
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

/** The name of a checklist without a heading: the title, else the first words above it. */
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
