import { dayKeyInZone, type Instant } from '../../dates/zones'
import { type CardDays, type Checklists, withChecklist } from '../checklists/checklistLines'
import type { TaskRow } from '../taskRow'
import { arrangeOnCard } from './arrangeOnCard'
import { classifyTasks } from './taskClasses'
import type { CardRow, ListRow } from './taskList'
import { buildToday, type TodayLists } from './todayList'

/** Limits the tasks and subtasks on the Today card on Home, so that notes stay visible. */
const MAX_HOME_ROWS = 6

/**
 * Whether `first`, the first `limit` tasks by due date, is enough for the card. If the limit was
 * reached, tasks due on the last day in `first` may be missing, so earlier days must fill the card.
 */
export function fillsHomeCard(first: readonly TaskRow[], limit: number): boolean {
  return first.length < limit || first[MAX_HOME_ROWS - 1]?.dueOn !== first.at(-1)?.dueOn
}

/** `cardDay` is today, or null for overdue rows. Checklist lines that are due on this day don't show their date. */
type HomeEntry = { cardDay: string | null; entry: CardRow }

export type HomeTodayCard = {
  entries: CardRow[]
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
  const entries = homeCardEntries(lists, { cap, checklists, todayKey, zone })
  const { count, emptyLine, done } = lists
  return { entries, count, emptyLine, done, todayKey }
}

export function buildHomeToday({ open, doneToday, now, zone }: HomeTasks): TodayLists | null {
  if (!open || !doneToday) return null
  return buildToday({ classes: classifyTasks(open, now, zone), doneToday, now, zone })
}

type CardOptions = Omit<CardDays, 'cardDay'> & {
  cap?: number | null
  checklists: Checklists | null
}

function homeCardEntries(
  lists: TodayLists,
  { cap, checklists, todayKey, zone }: CardOptions,
): CardRow[] {
  return homeEntries(lists, cap).entries.map(({ cardDay, entry }) => ({
    ...entry,
    row: withChecklist(entry.row, checklists, { cardDay, todayKey, zone }),
  }))
}

/**
 * The first `cap` rows of the overdue tasks and today's tasks, or all rows if `cap` is null.
 * Subtasks that are shown below their task (`shownLines`) count as rows too.
 */
export function homeEntries(
  { overdue, today, cards }: Pick<TodayLists, 'overdue' | 'today' | 'cards'>,
  cap: number | null = MAX_HOME_ROWS,
): { entries: HomeEntry[]; hidden: number } {
  const day = cards.find((card) => card.day !== null)?.day ?? null
  const all = arrangeOnCard([...overdue, ...today]).map((entry) => ({
    cardDay: entry.row.kind === 'today' ? day : null,
    entry,
  }))
  if (cap === null || rowsOf(all) <= cap) return { entries: all, hidden: 0 }

  const entries: HomeEntry[] = []
  let room = cap
  for (const { cardDay, entry } of all) {
    if (room <= 0) break
    const shownLines = entry.shownLines.slice(0, room - 1)
    entries.push({ cardDay, entry: { ...entry, shownLines } })
    room -= 1 + shownLines.length
  }
  return { entries, hidden: rowsOf(all) - rowsOf(entries) }
}

function rowsOf(entries: readonly HomeEntry[]): number {
  return entries.reduce((rows, { entry }) => rows + 1 + entry.shownLines.length, 0)
}
