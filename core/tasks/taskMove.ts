import { shiftDay } from '../dates/dayKeys'
import { clockWording, dayKeyWording } from '../dates/dayWording'
import { dayKeyInZone, type Instant } from '../dates/zones'
import type { ThingId } from '../ids/recordId'
import { type DueFields, livedDayOf } from './livedDay'
import { localDayOf, type TaskDay, zoneOfPinned } from './taskDay'

export const MOVE_PRESETS = ['today', 'tomorrow', 'weekend', 'nextWeek'] as const
export type MovePreset = (typeof MOVE_PRESETS)[number]

/** Null removes the due date. With `keepTime`, each task keeps its time. */
export type MoveTarget = { day: string; time: string | null; keepTime?: boolean } | null

type MovableTask = DueFields & { recurrence?: string | null }

type MoveEdit<Task> = { task: Task; day: TaskDay | null }

export function presetDayFromKey(preset: MovePreset, todayKey: string): string {
  return shiftDay(todayKey, daysToPreset(preset, new Date(todayKey).getUTCDay()))
}

export function presetDay(preset: MovePreset, now: Instant, zone: string): string {
  return presetDayFromKey(preset, dayKeyInZone(now, zone))
}

export function presetTarget(preset: MovePreset, now: Instant, zone: string): MoveTarget {
  return { day: presetDay(preset, now, zone), time: null, keepTime: true }
}

export function planMove<Task extends MovableTask>(
  tasks: readonly Task[],
  target: MoveTarget,
  zone: string,
): MoveEdit<Task>[] {
  return tasks
    .map((task) => ({ task, day: dayAfterMove(task, target, zone) }))
    .filter(({ task, day }) => !isAlreadyThere(task, day))
}

/** `zone` is the phone's time zone. If the task has its own time zone, the new day and time are converted to it. */
export function dayAfterMove(task: MovableTask, target: MoveTarget, zone: string): TaskDay | null {
  if (!target) return null
  const dueTime = target.keepTime ? (livedDayOf(task, zone)?.time ?? null) : target.time
  const ownZone = zoneOfPinned(task)
  if (dueTime === null || ownZone === null) return { dueOn: target.day, dueTime, dueZone: null }
  const chosen = { dueOn: target.day, dueTime, dueZone: zone }
  return { ...localDayOf(chosen, ownZone), dueZone: ownZone }
}

function isAlreadyThere(task: MovableTask, day: TaskDay | null): boolean {
  // Removing the due date also removes the repeat rule.
  if (!day) return !task.dueOn && !task.recurrence
  return (
    day.dueOn === task.dueOn &&
    day.dueTime === (task.dueTime ?? null) &&
    day.dueZone === (task.dueZone ?? null)
  )
}

type DayState = { day: TaskDay; recurrence: string | null }

export type DayResult = { taskId: ThingId; before: DayState; after: DayState }

export function moveToast(
  task: DueFields,
  target: MoveTarget,
  { now, zone }: { now: Instant; zone: string },
): string {
  if (!target) return 'Moved to No date'
  const time = target.time && clockWording(target.time)
  if (time && livedDayOf(task, zone)?.key === target.day) return `Moved to ${time}`
  const today = dayKeyInZone(now, zone)
  if (target.day === today) return 'Moved to today'
  if (target.day === shiftDay(today, 1)) return 'Moved to tomorrow'
  return `Moved to ${dayKeyWording(target.day, today, true) ?? 'that day'}`
}

function daysToPreset(preset: MovePreset, weekday: number): number {
  const isSunday = weekday === 0
  const isWeekend = isSunday || weekday === 6
  const days: Record<MovePreset, number> = {
    today: 0,
    tomorrow: 1,
    weekend: isWeekend ? 0 : 6 - weekday,
    nextWeek: isSunday ? 1 : 8 - weekday,
  }
  return days[preset]
}
