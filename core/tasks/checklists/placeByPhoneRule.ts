import { boxCharOf } from './checklistBoxes'
import { parseChecklists } from './checklists'
import { type CharId, charKey, type LineChars } from './lineChars'
import type { ChecklistRow } from './matchChecklists'
import { planChecklists } from './planChecklists'

/** Finds the line keys of rows that so far are known by their anchors alone. */
export function placeByPhoneRule(input: {
  content: string
  chars: LineChars
  title: string | null
  rows: readonly ChecklistRow[]
}): Map<string, string> {
  const { content, chars, title } = input
  const rows = input.rows.filter(({ gone, lineChar }) => !gone && lineChar === null)
  const keys = new Map<string, string>()
  if (rows.length === 0) return keys
  const place = (id: string | null, char: CharId | null) => {
    if (id !== null && char) keys.set(id, charKey(char))
  }

  for (const { checklist, task, subtasks } of planChecklists({ content, title, rows, mode: 'read' })
    .groups) {
    const { heading, lines } = checklist
    const firstLine = lines[0] ? boxCharOf(content, lines[0], chars) : null
    if (!task.revive) place(task.id, heading ? chars.idAt(heading.lineStart) : firstLine)
    for (const { id, line, revive, adopt } of subtasks) {
      if (!revive && !adopt) place(id, boxCharOf(content, line, chars))
    }
  }

  const taken = new Set(keys.values())
  const unplaced = rows
    .flatMap(({ id, parentId, anchor }) =>
      parentId !== null && anchor && !keys.has(id) ? [{ id, ...anchor }] : [],
    )
    .sort((a, b) => a.anchorStart - b.anchorStart)
  const lines = parseChecklists(content, title).flatMap((checklist) => checklist.lines)
  for (const { id, anchorText, anchorStart } of unplaced) {
    const [nearest] = lines
      .flatMap((line) => {
        const char = line.words === anchorText ? boxCharOf(content, line, chars) : null
        const distance = Math.abs(line.wordsStart - anchorStart)
        return char && !taken.has(charKey(char)) ? [{ char, distance }] : []
      })
      .sort((a, b) => a.distance - b.distance)
    if (!nearest) continue
    place(id, nearest.char)
    taken.add(charKey(nearest.char))
  }
  return keys
}
