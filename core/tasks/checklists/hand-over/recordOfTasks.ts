import type { ChecklistRecord } from '../checklistRecord'
import type { KeyedChecklist } from '../keyedChecklist'
import { isListTask, isLive } from '../linkedTask'
import type { LineTask } from './lineTask'
import type { EditScope } from './lineTaskPlan'

/** Reconstructs the checklists as they were when their tasks were last updated. */
export function recordOfTasks(
  tasks: readonly LineTask[],
  lists: readonly KeyedChecklist[],
  edit: EditScope,
): ChecklistRecord {
  const live = tasks.filter((task) => isLive(task) && task.lineChar !== null)
  const charOf = new Map(live.map(({ id, lineChar }) => [id, lineChar]))
  const startOf = ({ anchor }: LineTask) => anchor?.anchorStart ?? 0
  const linesWithTask = live
    .filter((task) => !isListTask(task))
    .sort((a, b) => startOf(a) - startOf(b))
    .map(({ lineChar, anchor, state, parentId }) => ({
      char: lineChar ?? '',
      words: anchor?.anchorText ?? '',
      ticked: state === 'done',
      list: (parentId && charOf.get(parentId)) ?? null,
    }))
  const knownChars = new Set(linesWithTask.map(({ char }) => char))
  const withoutTask = lists.flatMap(({ lines, listKey }) =>
    lines
      .filter((line) => line.key !== null && !knownChars.has(line.key) && !edit.isNew(line))
      .map(({ key, line }) => ({
        char: key ?? '',
        words: line.words,
        ticked: line.ticked,
        list: listKey,
      })),
  )
  return {
    title: '',
    lists: live.filter(isListTask).map(({ lineChar, anchor, name }) => ({
      char: lineChar,
      heading: anchor?.anchorText ?? null,
      name,
    })),
    lines: [...linesWithTask, ...withoutTask],
  }
}
