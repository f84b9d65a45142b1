import { dayKeyInZone, type Instant } from '../../dates/zones'
import { type Checklists, withChecklist } from '../checklists/checklistLines'
import type { TaskRow } from '../taskRow'
import { arrangeOnCard } from './arrangeOnCard'
import { classifyTasks } from './taskClasses'
import type { CardRow, ListRow } from './taskList'
import { buildToday, type TodayLists } from './todayList'

/** Limits the tasks and subtasks on the Today card on Home, so that notes stay visible. */
const MAX_HOME_ROWS = 6

/** `cardDay` is today, or null for overdue rows. Checklist lines that are due on this day don't show their date. */
type HomeEntry = { cardDay: string | null; entry: CardRow }

export type HomeTodayCard = {
  entries: CardRow[]
  /** How many tasks and subtasks there was no room for. */
  hidden: number
  count: number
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
  input: HomeTasks & { checklists: Checklists | null; cap?: number | null },
): HomeTodayCard | null {
  const { checklists, now, zone, cap } = input
  const lists = buildHomeToday(input)
  if (!lists) return null
  const todayKey = dayKeyInZone(now, zone)
  const { entries, hidden } = homeEntries(lists, cap)
  const withChecklists = entries.map(({ cardDay, entry }) => ({
    ...entry,
    row: withChecklist(entry.row, checklists, { cardDay, todayKey, zone }),
  }))
  const { count, emptyLine, done } = lists
  return { entries: withChecklists, hidden, count, emptyLine, done, todayKey }
}

function buildHomeToday({ open, doneToday, now, zone }: HomeTasks): TodayLists | null {
  if (!open || !doneToday) return null
  return buildToday({ classes: classifyTasks(open, now, zone), doneToday, now, zone })
}

/**
 * At most `cap` rows of the overdue tasks and today's tasks, or all rows if `cap` is null. Today's tasks with a time are
 * never left out for others, because people would miss them. Subtasks that are shown below their task (`shownLines`)
 * count as rows too.
 */
function homeEntries(
  { overdue, today, cards }: Pick<TodayLists, 'overdue' | 'today' | 'cards'>,
  cap: number | null = MAX_HOME_ROWS,
): { entries: HomeEntry[]; hidden: number } {
  const day = cards.find((card) => card.day !== null)?.day ?? null
  const all = arrangeOnCard([...overdue, ...today]).map((entry) => ({
    cardDay: entry.row.kind === 'today' ? day : null,
    entry,
  }))
  if (cap === null || rowsOf(all) <= cap) return { entries: all, hidden: 0 }

  const hasTime = ({ entry: { row } }: HomeEntry) => row.kind === 'today' && row.right !== null
  const chosen = new Map<HomeEntry, HomeEntry>()
  let room = cap
  for (const one of [...all.filter(hasTime), ...all.filter((other) => !hasTime(other))]) {
    if (room <= 0) break
    const shownLines = one.entry.shownLines.slice(0, room - 1)
    chosen.set(one, { ...one, entry: { ...one.entry, shownLines } })
    room -= 1 + shownLines.length
  }
  const entries = all.flatMap((one) => chosen.get(one) ?? [])
  return { entries, hidden: rowsOf(all) - rowsOf(entries) }
}

function rowsOf(entries: readonly HomeEntry[]): number {
  return entries.reduce((rows, { entry }) => rows + 1 + entry.shownLines.length, 0)
}
