import { monthKeyOfDay } from '../../dates/dayKeys'
import {
  daysFromTodayKey,
  monthName,
  spokenDayWording,
  weekdayNumberWording,
} from '../../dates/dayWording'
import { dayKeyInZone, type Instant } from '../../dates/zones'
import { addToGroup } from '../../values/addToGroup'
import { compareTexts } from '../../values/compareTexts'
import { rowTimeWording } from '../rowDayWording'
import { arrangeOnCard } from './arrangeOnCard'
import type { TaskClasses } from './taskClasses'
import { type CardHead, listRow, type TaskCard, type TaskList } from './taskList'
import { byDayThenMade, byPersonsOrderThenDay, type DatedTask } from './taskOrder'

/** How many days ahead get a card of their own. Six, so that no weekday appears twice. */
const NEAR_DAYS = 6

export function buildUpcoming(
  { upcoming }: Pick<TaskClasses, 'upcoming'>,
  now: Instant,
  zone: string,
): TaskList {
  const todayKey = dayKeyInZone(now, zone)
  const thisMonth = monthKeyOfDay(todayKey)
  const nearDays = new Map<string, DatedTask[]>()
  const months = new Map<string, DatedTask[]>()
  for (const entry of upcoming) {
    const distance = daysFromTodayKey(entry.day.key, todayKey) ?? 0
    const isNear = distance >= 1 && distance <= NEAR_DAYS
    if (isNear) addToGroup(nearDays, entry.day.key, entry)
    else addToGroup(months, monthKeyOfDay(entry.day.key), entry)
  }

  const cards = [
    ...inKeyOrder(nearDays).map(([dayKey, entries]) => dayCard(dayKey, entries, todayKey)),
    ...inKeyOrder(months).map(([month, entries]) => monthCard(month, entries, thisMonth)),
  ]
  const emptyLine = upcoming.length === 0 ? 'Nothing planned for the days ahead' : null
  return { cards, emptyLine }
}

function dayCard(dayKey: string, entries: DatedTask[], todayKey: string): TaskCard {
  const rows = entries
    .sort(byPersonsOrderThenDay)
    .map(({ task, day }) => listRow('upcoming', task, { dayKey, right: rowTimeWording(day) }))
  return {
    key: `upcoming:day:${dayKey}`,
    head: dayHead(dayKey, todayKey),
    day: dayKey,
    entries: arrangeOnCard(rows),
  }
}

/** For tomorrow, "Tomorrow" above "Tuesday 12 March". For other days, "Wednesday" above "13 March". */
function dayHead(dayKey: string, todayKey: string): CardHead {
  const spoken = spokenDayWording(dayKey, todayKey) ?? dayKey
  if (daysFromTodayKey(dayKey, todayKey) === 1)
    return { text: 'Tomorrow', sub: spoken, tone: 'quiet' }
  const [weekday = spoken, ...date] = spoken.split(' ')
  return { text: weekday, sub: date.join(' '), tone: 'quiet' }
}

function monthCard(month: string, entries: DatedTask[], thisMonth: string): TaskCard {
  const rows = entries.sort(byDayThenMade).map(({ task, day }) => {
    const text = weekdayNumberWording(day) ?? day.key
    return listRow('upcoming', task, { dayKey: day.key, right: { text, tone: 'quiet' } })
  })
  const isThisMonth = month === thisMonth
  return {
    key: isThisMonth ? 'upcoming:later-this-month' : `upcoming:month:${month}`,
    head: {
      text: isThisMonth ? 'Later this month' : monthWording(month, thisMonth),
      tone: 'quiet',
    },
    day: null,
    entries: arrangeOnCard(rows),
  }
}

function monthWording(month: string, thisMonth: string): string {
  const year = month.slice(0, 4)
  return thisMonth.startsWith(year) ? monthName(month) : `${monthName(month)} ${year}`
}

function inKeyOrder<Entry>(groups: Map<string, Entry[]>): [string, Entry[]][] {
  return [...groups].sort(([a], [b]) => compareTexts(a, b))
}
