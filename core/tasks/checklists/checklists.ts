import { checklistTaskName, TASK_NAME_MAX_LENGTH } from '../taskName'
import { type BoxLine, readBoxLine } from './boxLine'
import { type ChecklistHeading, readHeading } from './checklistHeading'
import { linesOf } from './textLines'

/** The checkbox lines of a note that belong together. Lines without words are left out. */
export type Checklist = { heading: ChecklistHeading | null; name: string; lines: BoxLine[] }

export const CHECKLIST_NAME_MAX_LENGTH = TASK_NAME_MAX_LENGTH
export const CHECKLIST_NAME_FALLBACK = 'Checklist'

/**
 * Lines under one heading form one checklist, and so do all lines without a heading,
 * wherever they stand.
 */
export function parseChecklists(content: string, title?: string | null): Checklist[] {
  const checklists = new Map<ChecklistHeading | null, Checklist>()
  let section: ChecklistHeading | null = null
  let block: ChecklistHeading | null = null
  /** The heading of the box lines being read; undefined between them. */
  let current: ChecklistHeading | null | undefined

  for (const line of linesOf(content)) {
    if (line.text.trim() === '') continue
    const boxLine = readBoxLine(line)
    if (!boxLine) {
      current = undefined
      const found = readHeading(line)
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
  const named = title && checklistTaskName(title)
  if (named) return named
  for (const line of linesOf(content)) {
    if (readBoxLine(line)) break
    const name = checklistTaskName(line.text)
    if (name) return name
  }
  return CHECKLIST_NAME_FALLBACK
}

/** Tells two states of a line apart by tick and words. */
export function checklistLineKey({ ticked, words }: Pick<BoxLine, 'ticked' | 'words'>): string {
  return `${ticked ? 'x' : ' '}:${words}`
}

export function checklistLineKeys(content: string): string[] {
  return parseChecklists(content).flatMap(({ lines }) => lines.map(checklistLineKey))
}
