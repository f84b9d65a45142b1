import { AppSheet } from '@fendles/design/sheets/AppSheet'
import type { ReactNode } from 'react'

export type PickerSheetProps = { visible: boolean; onClose(): void }

/** The height is fixed, so that the sheet doesn't shrink during a search. */
export function FendlePickerSheet(
  props: PickerSheetProps & { busy?: boolean; children: ReactNode },
) {
  return (
    <AppSheet
      snapPoints={['85%']}
      backdropAccessibilityLabel="Close the fendle picker"
      {...props}
    />
  )
}
