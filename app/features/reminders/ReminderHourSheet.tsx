import { ChoiceSheet } from '@fendles/design/sheets/ChoiceSheet'
import { hourWording, morningHourChoices } from './morningHours'

type Props = {
  visible: boolean
  current: number
  onClose(): void
  onPick(hour: number): void
}

export function ReminderHourSheet({ visible, current, onClose, onPick }: Props) {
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
