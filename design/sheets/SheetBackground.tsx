import type { BottomSheetBackgroundProps } from '@gorhom/bottom-sheet'
import { View } from 'react-native'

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
