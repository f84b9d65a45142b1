import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { FendlePicker, type FendlePickerProps } from './FendlePicker'

type Props = FendlePickerProps & { visible: boolean; onClose(): void }

export function FendlePickerSheet({ visible, onClose, ...picker }: Props) {
  return (
    // Fixed height, so that the sheet doesn't shrink during a search.
    <AppSheet
      visible={visible}
      onClose={onClose}
      snapPoints={['85%']}
      backdropAccessibilityLabel="Close the fendle picker"
    >
      <FendlePicker {...picker} />
    </AppSheet>
  )
}
