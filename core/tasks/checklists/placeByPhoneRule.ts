import { keyedChecklist } from './keyedChecklist'
import type { LineChars } from './lineChars'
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
  const place = (id: string | null | undefined, key: string | null) => {
    if (id && key !== null) keys.set(id, key)
  }

  const { groups } = planChecklists({ content, title, rows, mode: 'read' })
  const lines = groups.flatMap(({ checklist, task, subtasks }) => {
    const keyed = keyedChecklist(checklist, content, chars)
    place(task.id, keyed.listKey)
    return keyed.lines.map(({ line, key }, index) => ({ line, key, write: subtasks[index] }))
  })
  for (const { key, write } of lines) if (!write?.adopt) place(write?.id, key)

  const taken = new Set(keys.values())
  const unplaced = rows
    .flatMap(({ id, parentId, anchor }) =>
      parentId !== null && anchor && !keys.has(id) ? [{ id, ...anchor }] : [],
    )
    .sort((a, b) => a.anchorStart - b.anchorStart)
  for (const { id, anchorText, anchorStart } of unplaced) {
    const distance = ({ line }: (typeof lines)[number]) => Math.abs(line.wordsStart - anchorStart)
    const [nearest] = lines
      .filter(({ line, key }) => line.words === anchorText && key !== null && !taken.has(key))
      .sort((a, b) => distance(a) - distance(b))
    if (!nearest?.key) continue
    place(id, nearest.key)
    taken.add(nearest.key)
  }
  return keys
}
