import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useRead } from '@fendles/app/base/library/useRead'
import { useMe } from '@fendles/app/base/person/personRecord'
import { SETTING_WORDING } from '@fendles/app/base/person/settingWording'
import { planDay } from '@fendles/app/parts/tasks/day/planDay'
import { RemindSheet } from '@fendles/app/parts/tasks/day/RemindSheet'
import { RepeatSheet } from '@fendles/app/parts/tasks/day/RepeatSheet'
import { useReminderPermission } from '@fendles/app/parts/tasks/day/reminderPermission'
import {
  type Remind,
  remindWording,
  selectedReminder,
} from '@fendles/app/parts/tasks/day/remindOptions'
import { useSetTaskRemind, useSetTaskRepeat } from '@fendles/app/parts/tasks/day/taskDayActions'
import { nextTaskDayRead } from '@fendles/client/reads/tasks/nextTaskDay'
import { localDayOf } from '@fendles/core/tasks/taskDay'
import { AppText, Row } from '@fendles/design'
import { CalendarIcon, type Glyph, RemindIcon, RepeatIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'
import { useState } from 'react'
import { TaskSection } from './TaskSection'
import type { PageTask } from './taskPageReads'
import { dayRowWording, repeatRowWording } from './taskWording'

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

function DayRow({ task, now }: { task: PageTask; now: number }) {
  const { danger, secondary } = useTheme().color
  const { text, tone } = dayRowWording(task, { now, zone: useActiveTimezone() })
  const isOverdue = tone === 'overdue'
  return (
    <Row
      title="Day"
      lead={<RowGlyph glyph={CalendarIcon} />}
      trailingSlot={
        <AppText type="footnote" tabular color={isOverdue ? danger : secondary}>
          {text}
        </AppText>
      }
      accessibilityLabel={`Day, ${isOverdue ? `overdue ${text}` : text}`}
      onPress={() => planDay(task)}
      chevron
      testID="task-day"
    />
  )
}

function RepeatRow({ task, now }: { task: PageTask; now: number }) {
  const zone = useActiveTimezone()
  const setRepeat = useSetTaskRepeat()
  const [isOpen, setOpen] = useState(false)
  const [comesAgain] = useRead(task.state === 'done' ? nextTaskDayRead([task.id]) : null).data
  const { text, fact } = repeatRowWording(task, comesAgain, { now, zone })
  const pick = (rule: string | null) => {
    setOpen(false)
    void setRepeat(task, rule)
  }
  return (
    <>
      <Row
        title="Repeat"
        lead={<RowGlyph glyph={RepeatIcon} />}
        fact={fact}
        trailing={text}
        accessibilityLabel={['Repeat', text, fact].filter(Boolean).join(', ')}
        onPress={() => setOpen(true)}
        chevron
        testID="task-repeat"
      />
      <RepeatSheet
        visible={isOpen}
        rule={task.recurrence}
        day={localDayOf(task, zone).dueOn}
        onClose={() => setOpen(false)}
        onPick={pick}
      />
    </>
  )
}

function RemindRow({ task }: { task: PageTask }) {
  const zone = useActiveTimezone()
  const { data: settings } = useMe()
  const isRefused = useReminderPermission() === 'refused'
  const setRemind = useSetTaskRemind()
  const [isOpen, setOpen] = useState(false)
  const glyph = <RowGlyph glyph={RemindIcon} />
  if (task.dueOn === null) {
    return (
      <Row
        title="Remind me"
        lead={glyph}
        trailing="Needs a day"
        accessibilityLabel="Remind me, needs a day"
        last
        testID="task-remind"
      />
    )
  }

  const remind = selectedReminder(task, settings, zone)
  const wording = remind ? remindWording(remind) : undefined
  const isSilent = isRefused && task.state !== 'done' && remind !== null && remind !== 'off'
  const warning = isSilent ? SETTING_WORDING.refused : undefined
  const pick = (picked: Remind) => {
    setOpen(false)
    void setRemind(task.id, picked)
  }
  return (
    <>
      <Row
        title="Remind me"
        lead={glyph}
        // A warning replaces the reminder's time, because with large text there is no room for both.
        trailing={isSilent ? undefined : wording}
        warning={warning}
        accessibilityLabel={['Remind me', wording, warning].filter(Boolean).join(', ')}
        onPress={() => setOpen(true)}
        chevron
        last
        testID="task-remind"
      />
      <RemindSheet
        visible={isOpen}
        chosen={remind}
        hasTime={task.dueTime !== null}
        onClose={() => setOpen(false)}
        onPick={pick}
      />
    </>
  )
}

function RowGlyph({ glyph: Drawing }: { glyph: Glyph }) {
  return <Drawing color={useTheme().color.secondary} size={icon.row} />
}
