import { dayKeyInZone, type Instant } from '../../dates/zones'
import { type Checklists, withChecklist } from '../checklists/checklistLines'
import type { TaskRow } from '../taskRow'
import { arrangeOnCard } from './arrangeOnCard'
import { classifyTasks } from './taskClasses'
import type { CardRow, ListRow } from './taskList'
import { buildToday, type TodayLists } from './todayList'

/** Limits the tasks and subtasks on the Today card on Home, so that notes stay visible. */
const MAX_HOME_ROWS = 6

export type HomeTodayCard = {
  entries: CardRow[]
  /** How many tasks and subtasks there was no room for. */
  hidden: number
  emptyLine: string | null
  done: ListRow[]
  todayKey: string
}

type HomeTasks = {
  open: readonly TaskRow[] | null
  doneToday: readonly TaskRow[] | null
  now: Instant
  zone: string
}

/** Null while the tasks are loading. */
export function buildTodayCard(
  input: HomeTasks & { checklists: Checklists | null },
): HomeTodayCard | null {
  const { checklists, now, zone } = input
  const lists = buildHomeToday(input)
  if (!lists) return null
  const todayKey = dayKeyInZone(now, zone)
  const { entries, hidden } = homeEntries(lists)
  const withChecklists = entries.map((entry) => {
    // Below a task for today, checklist lines that are due today don't show their date.
    const cardDay = entry.row.kind === 'today' ? todayKey : null
    return { ...entry, row: withChecklist(entry.row, checklists, { cardDay, todayKey, zone }) }
  })
  const { emptyLine, done } = lists
  return { entries: withChecklists, hidden, emptyLine, done, todayKey }
}

function buildHomeToday({ open, doneToday, now, zone }: HomeTasks): TodayLists | null {
  if (!open || !doneToday) return null
  return buildToday({ classes: classifyTasks(open, now, zone), doneToday, now, zone })
}

/**
 * Overdue tasks and today's tasks, up to `MAX_HOME_ROWS` rows. Today's tasks with a time are never left out for others,
 * because people would miss them. Subtasks that are shown below their task (`shownLines`) count as rows too.
 */
function homeEntries({ overdue, today }: TodayLists): { entries: CardRow[]; hidden: number } {
  const all = arrangeOnCard([...overdue, ...today])
  if (rowsOf(all) <= MAX_HOME_ROWS) return { entries: all, hidden: 0 }

  const hasTime = ({ row }: CardRow) => row.kind === 'today' && row.right !== null
  const chosen = new Map<CardRow, CardRow>()
  let room = MAX_HOME_ROWS
  for (const one of [...all.filter(hasTime), ...all.filter((other) => !hasTime(other))]) {
    if (room <= 0) break
    const shownLines = one.shownLines.slice(0, room - 1)
    chosen.set(one, { ...one, shownLines })
    room -= 1 + shownLines.length
  }
  const entries = all.flatMap((one) => chosen.get(one) ?? [])
  return { entries, hidden: rowsOf(all) - rowsOf(entries) }
}

function rowsOf(entries: readonly CardRow[]): number {
  return entries.reduce((rows, { shownLines }) => rows + 1 + shownLines.length, 0)
}
