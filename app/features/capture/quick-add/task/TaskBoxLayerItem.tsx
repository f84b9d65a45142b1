import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import { useFendlesForNewNotes } from '@fendles/app/parts/fendles/fendleReads'
import { RepeatSheet } from '@fendles/app/parts/tasks/day/RepeatSheet'
import { justCreatedTask } from '@fendles/app/parts/tasks/justCreatedTask'
import { defaultDueDay, type VisibleTaskList } from '@fendles/app/parts/tasks/visibleTaskList'
import type { AddedTask } from '@fendles/client/writes/unfinishedEdits'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { listOfTaskDay } from '@fendles/core/tasks/lists/taskClasses'
import { localDayOf } from '@fendles/core/tasks/taskDay'
import { receipt } from '@fendles/core/wording/receipt'
import { CalendarIcon, FendlesIcon, RepeatIcon } from '@fendles/design/glyphs/icons'
import { dismissKeyboardNatively } from '@fendles/design/keyboard/dismissKeyboardNatively'
import { announce } from '@fendles/design/messages/announce'
import { usePathname } from 'expo-router'
import { useState } from 'react'
import { repeatChipLabel } from '../../chips/repeatChipLabel'
import { useSharingOfFendles } from '../../chips/useSharingOfFendles'
import { BoxChip } from '../BoxChip'
import { NewLine } from '../NewLine'
import { useAnnouncedDay } from '../useAnnouncedDay'
import { useLineBox } from '../useLineBox'
import { saveNewTask } from './saveNewTask'
import { readDraft, type TaskDraft, type TaskReading, withoutDay } from './taskDraft'
import { taskDraftStore } from './taskDraftStore'

type Props = {
  boxKey: number
  /** The task list on the screen behind the box. By default, the new task is added to it. */
  start: VisibleTaskList
  /** The day whose page is open behind the box. If set, the new task is due on it by default. */
  day: string | null
}

export function TaskBoxLayerItem({ boxKey, start, day: openDay }: Props) {
  const client = useClient()
  const zone = useActiveTimezone()
  const pathname = usePathname()
  const store = taskDraftStore(client)
  const beginning = { fendleId: start.fendleId }
  const line = useLineBox<TaskDraft>({ boxKey, store, beginning, object: 'that task' })
  const { draft, change } = line
  // The draft's fendle is undefined until the person types something or removes the fendle. Null means no fendle.
  const fendleId = draft.fendleId === undefined ? start.fendleId : draft.fendleId
  const fendleIds = fendleId === null ? [] : [fendleId]
  // Readers of somebody else's fendle can filter the list by it, but not add to it.
  const [fendle] = useFendlesForNewNotes(fendleIds)
  // The members of a shared fendle will see the task, because it is stored in a note there.
  const sharing = useSharingOfFendles(fendleIds)
  const today = useToday(zone)
  const startDay = openDay ?? defaultDueDay(start, today, zone)
  const context = { today: dayKeyInZone(today, zone), zone, startDay }
  const reading = readDraft(draft, context)
  useAnnouncedDay(reading.dayLabel, reading)

  function addedBy(submitted: TaskDraft, lineId: string): AddedTask {
    const { name, day, repeat: recurrence } = readDraft(submitted, context)
    const fendles = fendle ? [fendle.id] : []
    const task = { day, recurrence, zone, fendles }
    return { kind: 'added task', lineId, text: name ?? '', task }
  }

  async function save(added: AddedTask): Promise<void> {
    const { day } = added.task
    const taskId = await saveNewTask(client, added)
    const isOnDay = localDayOf(day, zone).dueOn === startDay
    const isInList = isOnDay && listOfTaskDay(day, today, zone) === start.list
    const isVisible = isInList && (start.fendleId === null || fendle?.id === start.fendleId)
    // The list scrolls to this task.
    if (isVisible) justCreatedTask.set(taskId)
    // Home shows its own message.
    if (pathname === '/') return
    const saved = receipt({ did: 'Saved' })
    if (isVisible) announce(saved)
    else showMessage({ kind: 'receipt', text: saved })
  }

  return (
    <NewLine kind="task" line={line} reading={reading} saving={{ addedBy, save }}>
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
      {reading.dayLabel && (
        <RepeatChip reading={reading} onPick={(repeat) => change({ ...draft, repeat })} />
      )}
      {fendle && (
        <BoxChip
          glyph={FendlesIcon}
          label={fendle.name}
          sharing={sharing}
          remove={{
            spokenLabel: `Remove the fendle ${fendle.name}`,
            onPress: () => change({ ...draft, fendleId: null }),
          }}
          testID="fendle-chip"
        />
      )}
    </NewLine>
  )
}

type RepeatProps = {
  reading: TaskReading
  /** Null to save the task without a repeat. */
  onPick(rule: string | null): void
}

function RepeatChip({ reading: { repeat, saysRepeat, day }, onPick }: RepeatProps) {
  const [isChoosing, setIsChoosing] = useState(false)
  const label = repeatChipLabel(repeat, saysRepeat)
  const choice = saysRepeat ? `${label}. Choose a repeat` : 'Choose a repeat'
  return (
    <>
      <BoxChip
        lit={repeat !== null}
        glyph={RepeatIcon}
        label={label}
        change={{
          spokenLabel: repeat ? `Repeats ${label.toLowerCase()}. Change` : choice,
          onPress: () => {
            dismissKeyboardNatively()
            setIsChoosing(true)
          },
        }}
        remove={
          repeat === null
            ? undefined
            : { spokenLabel: `Stop repeating, ${label}`, onPress: () => onPick(null) }
        }
        testID="repeat-chip"
      />
      <RepeatSheet
        visible={isChoosing}
        rule={repeat}
        day={day.dueOn}
        onClose={() => setIsChoosing(false)}
        onPick={(rule) => {
          setIsChoosing(false)
          onPick(rule)
        }}
      />
    </>
  )
}
