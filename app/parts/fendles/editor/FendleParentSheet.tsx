import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { FendleParentPicker, type FendleParentPickerProps } from './FendleParentPicker'

type Props = FendleParentPickerProps & { visible: boolean; onClose(): void }

/** The sheet in which the person chooses what a fendle lies in. */
export function FendleParentSheet({ visible, onClose, ...picker }: Props) {
  return (
    // It keeps its height while a search shortens the list.
    <AppSheet
      visible={visible}
      onClose={onClose}
      snapPoints={['85%']}
      backdropAccessibilityLabel="Close the choice of places"
    >
      <FendleParentPicker {...picker} />
    </AppSheet>
  )
}
