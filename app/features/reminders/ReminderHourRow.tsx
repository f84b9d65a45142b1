import { Row } from '@fendles/design'
import { ChoiceSheet } from '@fendles/design/sheets/ChoiceSheet'
import { useState } from 'react'
import { useMe } from '../../base/person/personRecord'
import { useChangeSetting } from '../../base/person/useChangeSetting'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { hourWording, morningHourChoices } from './morningHours'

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
