import type { BoxLine } from './boxLine'
import { boxKeyOf } from './checklistBoxes'
import type { Checklist } from './checklists'
import { charKeyAt, type LineChars } from './lineChars'

/** `key` is the permanent id of the first character of the line's checkbox. Null if unknown. */
export type KeyedLine = { line: BoxLine; key: string | null }

export type KeyedChecklist = Omit<Checklist, 'lines'> & {
  lines: KeyedLine[]
  /** The key of the first character of the heading. Without a heading, the key of the first line. */
  listKey: string | null
}

export function keyedChecklist(
  { heading, name, lines }: Checklist,
  text: string,
  chars: LineChars,
): KeyedChecklist {
  const keyed = lines.map((line) => ({ line, key: boxKeyOf(text, line, chars) }))
  const firstKey = keyed.find(({ key }) => key !== null)?.key ?? null
  const listKey = heading ? charKeyAt(chars, heading.lineStart) : firstKey
  return { heading, name, lines: keyed, listKey }
}
