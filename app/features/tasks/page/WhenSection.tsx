import { DayRow } from './DayRow'
import { RemindRow } from './RemindRow'
import { RepeatRow } from './RepeatRow'
import { TaskSection } from './TaskSection'
import type { PageTask } from './taskPageReads'

type Props = { task: PageTask; now: number }

export function WhenSection({ task, now }: Props) {
  return (
    <TaskSection title="When">
      <DayRow task={task} now={now} />
      {task.parentTaskId === null && <RepeatRow task={task} now={now} />}
      <RemindRow task={task} />
    </TaskSection>
  )
}
