import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import { type HoldMenuItem, holdMenuGroups } from '@fendles/core/tasks/holdMenu'
import { type MovePreset, presetTarget } from '@fendles/core/tasks/taskMove'
import type { TaskState } from '@fendles/core/tasks/tickPlan'
import {
  CalendarIcon,
  DeleteIcon,
  type Glyph,
  NextWeekIcon,
  NoDateIcon,
  OwnTaskIcon,
  TodayIcon,
  TomorrowIcon,
  WeekendIcon,
} from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { activeTimezone } from '../../base/dates/useActiveTimezone'
import { clockNow } from '../../base/platform/clock/clock'
import { planDay } from './day/planDay'
import { type MovableTask, useMoveTask } from './day/taskDayActions'
import { useDeleteTask, useMakeOwnTask } from './taskActions'

const glyphs: Record<HoldMenuItem['id'], Glyph> = {
  today: TodayIcon,
  tomorrow: TomorrowIcon,
  weekend: WeekendIcon,
  nextWeek: NextWeekIcon,
  pickDay: CalendarIcon,
  noDate: NoDateIcon,
  makeOwnTask: OwnTaskIcon,
  delete: DeleteIcon,
}

type HeldTask = MovableTask & { parentTaskId: ThingId | null; state: TaskState }

export function useTaskHoldActions(shownIn: 'list' | 'taskPage' = 'list') {
  const moveTask = useMoveTask()
  const makeOwnTask = useMakeOwnTask()
  const deleteTask = useDeleteTask()

  return (task: HeldTask, dayKey: string | null): HoldMenuAction[][] => {
    const zone = activeTimezone()
    const moveTo = (preset: MovePreset) => () =>
      void moveTask(task, presetTarget(preset, clockNow(), zone))
    const choose: Record<HoldMenuItem['id'], () => void> = {
      today: moveTo('today'),
      tomorrow: moveTo('tomorrow'),
      weekend: moveTo('weekend'),
      nextWeek: moveTo('nextWeek'),
      pickDay: () => planDay(task),
      noDate: () => void moveTask(task, null),
      makeOwnTask: () => void makeOwnTask(task.id),
      delete: () => void deleteTask(task.id),
    }
    const groups = holdMenuGroups({
      dayKey,
      todayKey: dayKeyInZone(clockNow(), zone),
      done: task.state === 'done',
      kind: task.parentTaskId === null ? 'task' : 'subtask',
      shownIn,
    })
    return groups.map((items) =>
      items.map(({ id, title, subtitle, spokenLabel, destructive }) => ({
        label: title,
        detail: subtitle,
        spokenLabel,
        glyph: glyphs[id],
        destructive,
        onPress: choose[id],
      })),
    )
  }
}
