import { ChoiceSheet } from '@fendles/design/sheets/ChoiceSheet'
import { REMIND_OPTIONS, type Remind } from './remindOptions'

type Props = {
  visible: boolean
  chosen: Remind | null
  hasTime: boolean
  onClose(): void
  onPick(remind: Remind): void
}

export function RemindSheet({ hasTime, ...sheet }: Props) {
  const options = REMIND_OPTIONS.filter(({ remind }) => hasTime || remind !== 'at_time')
  return (
    <ChoiceSheet
      {...sheet}
      title="Remind me"
      choices={options.map(({ remind, label }) => ({ value: remind, label }))}
      testID="remind-sheet"
    />
  )
}
