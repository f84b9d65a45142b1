import { clockWording } from '@fendles/core/dates/dayWording'
import { twoDigits } from '@fendles/core/values/twoDigits'
import { Row } from '@fendles/design'
import { ChoiceSheet } from '@fendles/design/sheets/ChoiceSheet'
import { useState } from 'react'
import { useMe } from '../../base/person/personRecord'
import { useChangeSetting } from '../../base/person/useChangeSetting'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'

/** Morning reminders are for tasks that have a due day but no time. */
export function ReminderHourRow({ last }: SettingsRowProps) {
  const { data: person } = useMe()
  const change = useChangeSetting()
  const [isOpen, setOpen] = useState(false)
  if (!person) return <Row title="Morning reminders" last={last} />
  const { remindMorningHour } = person
  return (
    <>
      <Row
        title="Morning reminders"
        trailing={hourWording(remindMorningHour)}
        chevron
        last={last}
        onPress={() => setOpen(true)}
        testID="reminder-hour"
      />
      <ReminderHourSheet
        visible={isOpen}
        current={remindMorningHour}
        onClose={() => setOpen(false)}
        onPick={(hour) => {
          setOpen(false)
          if (hour !== remindMorningHour) change({ remindMorningHour: hour })
        }}
      />
    </>
  )
}

type Props = {
  visible: boolean
  current: number
  onClose(): void
  onPick(hour: number): void
}

function ReminderHourSheet({ visible, current, onClose, onPick }: Props) {
  const choices = morningHourChoices(current)
  return (
    <ChoiceSheet
      visible={visible}
      title="Morning reminders"
      choices={choices.map((hour) => ({ value: String(hour), label: hourWording(hour) }))}
      chosen={String(current)}
      onClose={onClose}
      onPick={(hour) => onPick(Number(hour))}
      testID="reminder-hour-sheet"
    />
  )
}

const MORNING = [5, 6, 7, 8, 9, 10, 11, 12]

/** Includes the current setting, even if it isn't one of the usual hours. */
function morningHourChoices(current: number): number[] {
  return MORNING.includes(current) ? MORNING : [...MORNING, current].sort((a, b) => a - b)
}

function hourWording(hour: number): string {
  return clockWording(`${twoDigits(hour)}:00`) ?? String(hour)
}
