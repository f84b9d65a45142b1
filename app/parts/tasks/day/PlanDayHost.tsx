import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { localDayOf } from '@fendles/core/tasks/taskDay'
import type { MoveTarget } from '@fendles/core/tasks/taskMove'
import { useCloseBeforePage } from '@fendles/design/layers/closeBeforePage'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { useEffect, useState } from 'react'
import { DaySheet } from './DaySheet'
import { hostDayPlans } from './planDay'
import { type MovableTask, useMoveTask } from './taskDayActions'

/** Shows the sheet opened by `planDay`. Rendered once, above all screens. */
export function PlanDayHost() {
  const [planned, setPlanned] = useState<MovableTask | null>(null)
  const zone = useActiveTimezone()
  const moveTask = useMoveTask()
  useEffect(() => hostDayPlans(setPlanned), [])

  const task = useLastValueWhileClosing(planned !== null, planned)
  const close = () => setPlanned(null)
  useCloseBeforePage(planned !== null, close)
  const move = (target: MoveTarget) => {
    close()
    if (planned) void moveTask(planned, target)
  }
  return (
    <DaySheet
      visible={planned !== null}
      day={task ? localDayOf(task, zone) : NO_DAY}
      onClose={close}
      onPick={move}
    />
  )
}

const NO_DAY = { dueOn: null, dueTime: null }
