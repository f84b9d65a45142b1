import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { FendleParentPicker, type FendleParentPickerProps } from './FendleParentPicker'

type Props = FendleParentPickerProps & { visible: boolean; onClose(): void }

export function FendleParentSheet({ visible, onClose, ...picker }: Props) {
  return (
    // Fixed height, so that the sheet doesn't shrink during a search.
    <AppSheet
      visible={visible}
      onClose={onClose}
      snapPoints={['85%']}
      backdropAccessibilityLabel="Close the fendle picker"
    >
      <FendleParentPicker {...picker} />
    </AppSheet>
  )
}
