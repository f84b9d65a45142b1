import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useNowOnChange } from '@fendles/app/base/dates/useNowOnChange'
import { useToday } from '@fendles/app/base/dates/useToday'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import { landedTask } from '@fendles/app/parts/tasks/landedTask'
import { startingDay, type TaskStart } from '@fendles/app/parts/tasks/taskStart'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { listOfTaskDay } from '@fendles/core/tasks/lists/taskClasses'
import { receipt } from '@fendles/core/wording/receipt'
import { CalendarIcon } from '@fendles/design/glyphs/icons'
import { usePathname } from 'expo-router'
import { BoxChip } from '../BoxChip'
import { NewLine } from '../NewLine'
import { useLineBox } from '../useLineBox'
import { keptTaskOf } from './keptTask'
import { saveNewTask } from './saveNewTask'
import { readDraft, type TaskDraft, withoutDay } from './taskDraft'

type Props = {
  boxKey: number
  start: TaskStart
  /** Of the page that shows below; it goes before the day that `start` has. */
  day: string | null
}

/** A new task, written over whatever screen shows. */
export function TaskBoxLayerItem({ boxKey, start, day: dayInFront }: Props) {
  const client = useClient()
  const zone = useActiveTimezone()
  const pathname = usePathname()
  const kept = keptTaskOf(client)
  const line = useLineBox<TaskDraft>({ boxKey, kept, object: 'that task' })
  const { draft, change } = line
  const today = useToday(zone)
  const startDay = dayInFront ?? startingDay(start, today, zone)
  const context = {
    now: useNowOnChange(draft),
    today: dayKeyInZone(today, zone),
    zone,
    startDay,
  }
  const reading = readDraft(draft, context)

  async function save(last: TaskDraft): Promise<void> {
    const { name, day } = readDraft(last, context)
    if (name === null) return
    const taskId = await saveNewTask(client, { name, day, zone, fendleId: start.fendleId })
    // Home and the list in front show by themselves what has come.
    const isInFront = listOfTaskDay(day, today, zone) === start.list && day.dueOn === startDay
    if (isInFront) landedTask.set(taskId)
    else if (pathname !== '/') {
      showMessage({ kind: 'receipt', text: receipt({ did: 'Saved' }) })
    }
  }

  return (
    <NewLine kind="task" line={line} reading={reading} onSave={save}>
      {reading.dayLabel && (
        <BoxChip
          lit
          glyph={CalendarIcon}
          label={reading.dayLabel}
          remove={{
            spokenLabel: `Remove the day, ${reading.dayLabel}`,
            onPress: () => change(withoutDay(draft, reading)),
          }}
          testID="day-chip"
        />
      )}
    </NewLine>
  )
}
