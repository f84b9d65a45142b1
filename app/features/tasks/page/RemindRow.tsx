import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useMe } from '@fendles/app/base/person/personRecord'
import { SETTING_WORDING } from '@fendles/app/base/preferences/settingWording'
import { RemindSheet } from '@fendles/app/parts/tasks/day/RemindSheet'
import { useReminderPermission } from '@fendles/app/parts/tasks/day/reminderPermission'
import {
  type Remind,
  remindWording,
  selectedReminder,
} from '@fendles/app/parts/tasks/day/remindOptions'
import { useSetTaskRemind } from '@fendles/app/parts/tasks/day/taskDayActions'
import { Row } from '@fendles/design'
import { RemindIcon } from '@fendles/design/glyphs/icons'
import { useState } from 'react'
import { RowGlyph } from './RowGlyph'
import type { PageTask } from './taskPageReads'

export function RemindRow({ task }: { task: PageTask }) {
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
