import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useRead } from '@fendles/app/base/library/useRead'
import { RepeatSheet } from '@fendles/app/parts/tasks/day/RepeatSheet'
import { useSetTaskRepeat } from '@fendles/app/parts/tasks/day/taskDayActions'
import { nextTaskDayRead } from '@fendles/client/reads/nextTaskDay'
import { localDayOf } from '@fendles/core/tasks/taskDay'
import { Row } from '@fendles/design'
import { RepeatIcon } from '@fendles/design/glyphs/icons'
import { useState } from 'react'
import { RowGlyph } from './RowGlyph'
import type { PageTask } from './taskPageReads'
import { repeatRowWording } from './taskWording'

export function RepeatRow({ task, now }: { task: PageTask; now: number }) {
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
