import { activeTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openTask } from '@fendles/app/base/frame/navigation/openTask'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { clockNow } from '@fendles/app/base/platform/clock/clock'
import { DaySheet } from '@fendles/app/parts/tasks/day/DaySheet'
import { planRecipe } from '@fendles/client/writes/recipes/planRecipe'
import { comingDayWording } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { NO_TASK_DAY } from '@fendles/core/tasks/taskDay'
import type { MoveTarget } from '@fendles/core/tasks/taskMove'
import { SEPARATOR } from '@fendles/core/wording/typography'
import type { OpenedRecipe } from '../openedRecipe'
import { whyNotSaved } from '../whyNotSaved'

type Props = { opened: OpenedRecipe; visible: boolean; onClose(): void }

/** Picks the day to cook a recipe and creates a task for it. */
export function PlanSheet({ opened, visible, onClose }: Props) {
  const client = useClient()
  const { thing, noteId, recipe } = opened

  async function plan(target: MoveTarget): Promise<void> {
    onClose()
    if (!target || !noteId || recipe.status !== 'ready') return
    const zone = activeTimezone()
    const planning = client.write(planRecipe, {
      recipeId: thing.thingId,
      sourceRevisionId: recipe.id,
      noteId,
      name: `Cook ${thing.name}`,
      day: { dueOn: target.day, dueTime: target.time, dueZone: null },
      accountZone: zone,
    })
    if (!(await succeedsOrShowsError(planning, whyNotSaved))) return
    const id = await planning
    const day =
      comingDayWording({ key: target.day, time: null }, dayKeyInZone(clockNow(), zone)) ??
      target.day
    showMessage({
      kind: 'receipt',
      text: `Planned${SEPARATOR}${day}`,
      action: { label: 'Open task', onPress: () => openTask({ id }) },
    })
  }
  return (
    <DaySheet
      visible={visible}
      day={NO_TASK_DAY}
      onClose={onClose}
      onPick={(day) => void plan(day)}
    />
  )
}
