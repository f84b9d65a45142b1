import type { Instant } from '@fendles/core/dates/zones'
import { classifyTasks } from '@fendles/core/tasks/lists/taskClasses'
import type { ListRow } from '@fendles/core/tasks/lists/taskList'
import { buildToday } from '@fendles/core/tasks/lists/todayList'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { count, numberWording } from '@fendles/core/wording/count'
import type { WidgetDay, WidgetTask } from '../../base/platform/widget/widgetPort'

/** The largest widget has room for this many tasks. */
const MAX_TASKS = 8

type Day = {
  /** Must contain all tasks that are overdue or due on this day. Later ones are ignored. */
  open: readonly TaskRow[]
  done: readonly TaskRow[]
  savedNotes: number
  now: Instant
  zone: string
}

export function widgetDay({ open, done, savedNotes, now, zone }: Day): WidgetDay {
  const classes = classifyTasks(open, now, zone)
  const { overdue, today, emptyLine } = buildToday({ classes, doneToday: done, now, zone })
  const counts = [
    overdue.length > 0 && `${numberWording(overdue.length)} overdue`,
    today.length > 0 && `${numberWording(today.length)} today`,
    savedNotes > 0 && `${count(savedNotes, 'note')} saved`,
  ]
  return {
    tasks: [...overdue, ...today].slice(0, MAX_TASKS).map(widgetTask),
    counts: counts.filter(Boolean).join(' · '),
    emptyLine,
  }
}

function widgetTask({ kind, task, title, right }: ListRow): WidgetTask {
  return {
    id: task.id,
    title,
    listName: task.parentName || null,
    when: right?.text ?? (kind === 'overdue' ? null : 'Today'),
    isLate: right?.tone === 'overdue',
  }
}
