import type { TaskItem } from '@fendles/app/parts/tasks/taskItems'
import { mondayOf, shiftDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone, type Instant } from '@fendles/core/dates/zones'
import { doneTaskDay } from '@fendles/core/tasks/dayWindow'
import { listRow } from '@fendles/core/tasks/lists/taskList'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { groupBy } from '@fendles/core/values/groupBy'
import { numberWording } from '@fendles/core/wording/count'

const bands = {
  today: 'Today',
  yesterday: 'Yesterday',
  thisWeek: 'Earlier this week',
  earlier: 'Earlier',
}

type DoneBand = keyof typeof bands

type Days = { now: Instant; zone: string }

/** From the Monday of yesterday's week to today. `end` is exclusive. */
export function recentDays({ now, zone }: Days): { start: string; end: string } {
  const today = dayKeyInZone(now, zone)
  return { start: mondayOf(shiftDay(today, -1)), end: shiftDay(today, 1) }
}

export function doneBandOf(task: TaskRow, { now, zone }: Days): DoneBand {
  const today = dayKeyInZone(now, zone)
  const yesterday = shiftDay(today, -1)
  const day = doneTaskDay(task, zone)
  if (day === today) return 'today'
  if (day === yesterday) return 'yesterday'
  return day !== null && day >= mondayOf(today) && day < yesterday ? 'thisWeek' : 'earlier'
}

/**
 * The number of done tasks in each band, including those that the list hasn't loaded yet. `recent`
 * must contain all tasks done on `recentDays`.
 */
export function countBands(
  recent: readonly TaskRow[],
  total: number,
  days: Days,
): ReadonlyMap<DoneBand, number> {
  const counts = new Map<DoneBand, number>()
  for (const task of recent) {
    const band = doneBandOf(task, days)
    if (band !== 'earlier') counts.set(band, (counts.get(band) ?? 0) + 1)
  }
  const counted = [...counts.values()].reduce((sum, count) => sum + count, 0)
  return counts.set('earlier', Math.max(0, total - counted))
}

export function doneItems(
  tasks: readonly TaskRow[],
  counts: ReadonlyMap<DoneBand, number>,
  days: Days,
): TaskItem[] {
  const ofBand = groupBy(tasks, (task) => doneBandOf(task, days))
  return (Object.keys(bands) as DoneBand[]).flatMap((band) => {
    const rows = ofBand.get(band) ?? []
    if (rows.length === 0) return []
    const count = counts.get(band)
    const head = {
      text: bands[band],
      sub: count ? numberWording(count) : '',
      tone: 'quiet',
    } as const
    return [
      { kind: 'head', key: `head:${band}`, head, tasks: [] },
      ...rows.map((task, index): TaskItem => {
        const row = listRow('done', task)
        return {
          kind: 'row',
          key: row.key,
          card: band,
          entry: { kind: 'row', row, shownLines: [] },
          isFirst: index === 0,
          isLast: index === rows.length - 1,
        }
      }),
    ]
  })
}
