import type { thingLinks } from '../../../schema/noteTables'
import type { StoredRow } from '../../../schema/rowTypes'
import type { things } from '../../../schema/things'
import { anchorOfLink } from '../../blockAnchor'
import { readTaskOrigin, type TaskOrigin } from '../../taskOrigin'
import type { HandOverRow } from './handOverRow'

export type LineTask = HandOverRow & { sortKey: string | null; origin: TaskOrigin | null }

type StoredTask = {
  task: StoredRow<typeof things>
  link: StoredRow<typeof thingLinks>
  liveChildren: number
  /** Whether the task is known to have been deleted together with its line, not directly by the person. */
  wentWithLine: boolean
}

export function lineTaskOf({ task, link, liveChildren, wentWithLine }: StoredTask): LineTask {
  const gone = task.deleted_at !== null || link.deleted_at !== null
  return {
    id: task.id,
    parentId: task.parent_entity_id,
    name: task.name,
    state: task.state === 'done' ? 'done' : 'open',
    origin: readTaskOrigin(task.origin),
    sortKey: task.sort_key,
    anchor: anchorOfLink(link),
    lineChar: link.line_char,
    gone,
    deletedWithLine: gone && wentWithLine,
    deletedWithoutLine: gone && !wentWithLine,
    liveChildren,
    values: {
      dueOn: task.due_on,
      dueTime: task.due_time,
      dueZone: task.due_zone,
      suggestAfter: task.suggest_after,
      remind: task.remind,
      recurrence: task.recurrence,
    },
  }
}
