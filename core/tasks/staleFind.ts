import { DAY_MS } from '../dates/zones'
import type { TaskOrigin } from './taskOrigin'

export const STALE_FIND_DAYS = 30

/** Tasks found before this day are left out of lists if they were long overdue on this day. */
export const TASK_ORIGIN_MIGRATION_DAY = '2026-09-16'

type FoundTask = { origin: TaskOrigin | null; createdAt: string | null; dueOn: string | null }

/**
 * Whether AI found the task long after the note was written, or long after the task was due. Lists leave such tasks
 * out, but the note still shows them.
 */
export function isStaleFind(task: FoundTask, note: { createdAt: string | null }): boolean {
  if (task.origin !== 'found') return false
  const taskMade = Date.parse(task.createdAt ?? '')
  const noteMade = Date.parse(note.createdAt ?? '')
  const reach = STALE_FIND_DAYS * DAY_MS
  if (taskMade - noteMade > reach) return true
  if (Number.isNaN(taskMade) || task.dueOn === null) return false

  const measuredFrom = Math.max(taskMade, Date.parse(TASK_ORIGIN_MIGRATION_DAY))
  const startOfDay = Math.floor(measuredFrom / DAY_MS) * DAY_MS
  return Date.parse(task.dueOn) < startOfDay - reach
}
