import type { BottomSheetBackgroundProps } from '@gorhom/bottom-sheet'
import { View } from 'react-native'

/** The background of a sheet, hidden from screen readers. */
export function SheetBackground({
  pointerEvents,
  style,
}: Pick<BottomSheetBackgroundProps, 'pointerEvents' | 'style'>) {
  return (
    <View
      pointerEvents={pointerEvents}
      style={style}
      aria-hidden
      importantForAccessibility="no-hide-descendants"
    />
  )
}
