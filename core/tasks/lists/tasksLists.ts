import type { Instant } from '../../dates/zones'
import type { TaskRow } from '../taskRow'
import { buildNoDate } from './noDateList'
import { classifyTasks } from './taskClasses'
import type { TaskList } from './taskList'
import { buildToday } from './todayList'
import { buildUpcoming } from './upcomingList'

/** The three lists of the Tasks tab, and the zone they were built for. */
export type TasksLists = { today: TaskList; upcoming: TaskList; noDate: TaskList; tz?: string }

export function buildTasksLists(input: {
  open: readonly TaskRow[]
  doneToday: readonly TaskRow[] | null
  now: Instant
  tz?: string
  suggest: boolean
}): TasksLists {
  const { open, doneToday, now, tz, suggest } = input
  const classes = classifyTasks(open, now, tz)
  const { cards, count } = buildToday({ classes, doneToday, now, tz, suggest })
  return {
    // An empty day says so on its card, beside the tasks done today.
    today: { cards, count, emptyLine: null },
    upcoming: buildUpcoming(classes, now, tz),
    noDate: buildNoDate(classes),
    tz,
  }
}
