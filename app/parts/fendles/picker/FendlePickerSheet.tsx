import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { FendlePicker, type FendlePickerProps } from './FendlePicker'

type Props = FendlePickerProps & { visible: boolean; onClose(): void }

/** The sheet in which the person chooses where something belongs. */
export function FendlePickerSheet({ visible, onClose, ...picker }: Props) {
  return (
    // It keeps its height while a search shortens the list.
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
