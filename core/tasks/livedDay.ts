import { dayNumberOf, isDayKey } from '../dates/dayKeys'
import { minuteOfClock } from '../dates/dayMinutes'
import { isOverdue, localDayOf, TASK_TIME_PATTERN, type TaskDay } from './taskDay'

export type DueFields = Pick<TaskDay, 'dueOn'> & Partial<TaskDay>

/** The day and time of a task in the viewer's time zone. */
export type LivedDay = {
  key: string
  time: string | null
  hasTime: boolean
  /** Days since 1970-01-01. */
  index: number
  /** For sorting by day and time. On the same day, tasks without a time come first. */
  order: number
}

type DayRelation = 'overdue' | 'today' | 'upcoming'

/** More than a day has minutes, so that the `order` of one day never reaches into the next. */
const ORDERS_PER_DAY = 2000

export function livedDayOf(task: DueFields, zone: string): LivedDay | null {
  const { dueOn, dueZone } = task
  if (dueOn === null || !isDayKey(dueOn)) return null
  const dueTime = task.dueTime && TASK_TIME_PATTERN.test(task.dueTime) ? task.dueTime : null
  const { dueOn: key, dueTime: time } = localDayOf({ dueOn, dueTime, dueZone }, zone)
  if (key === null) return null

  const index = dayNumberOf(key)
  const minuteOrder = time === null ? 0 : minuteOfClock(time) + 1
  return {
    key,
    time,
    hasTime: time !== null,
    index,
    order: index * ORDERS_PER_DAY + minuteOrder,
  }
}

export function dayRelation(day: Pick<LivedDay, 'key'>, todayKey: string): DayRelation {
  if (isOverdue({ dueOn: day.key }, todayKey)) return 'overdue'
  return day.key === todayKey ? 'today' : 'upcoming'
}
