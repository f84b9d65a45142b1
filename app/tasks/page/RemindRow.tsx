import { Row } from '@fendles/design'
import { RemindIcon } from '@fendles/design/glyphs/icons'
import { useState } from 'react'
import { useActiveTimezone } from '../../dates/useActiveTimezone'
import { useMe } from '../../person/personRecord'
import { useReminderPermission } from '../../reminders/reminderPermission'
import { REMINDER_WORDS } from '../../settings/reminderWords'
import { RemindSheet } from '../day/RemindSheet'
import { type Remind, remindTicked, remindWords } from '../day/remindOptions'
import { useSetTaskRemind } from '../day/taskDayActions'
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

  const remind = remindTicked(task, settings, zone)
  const words = remind ? remindWords(remind) : undefined
  const isSilent = isRefused && task.state !== 'done' && remind !== null && remind !== 'off'
  const warning = isSilent ? REMINDER_WORDS.refused : undefined
  const pick = (picked: Remind) => {
    setOpen(false)
    void setRemind(task.id, picked)
  }
  return (
    <>
      <Row
        title="Remind me"
        lead={glyph}
        // Beside each other, they leave no room for large letters.
        trailing={isSilent ? undefined : words}
        warning={warning}
        accessibilityLabel={['Remind me', words, warning].filter(Boolean).join(', ')}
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
