import { BottomSheetScrollView } from '@gorhom/bottom-sheet'
import type { ReactNode } from 'react'
import { ScrollView, type StyleProp, View, type ViewStyle } from 'react-native'
import { useSheetHosted } from './sheetContexts'

type Props = {
  scrolls: boolean
  children: ReactNode
  style?: StyleProp<ViewStyle>
  contentStyle?: StyleProp<ViewStyle>
}

/** A sheet's body, which scrolls only when it has to. */
export function SheetScrollRegion({ scrolls, children, style, contentStyle }: Props) {
  // Inside a bottom sheet only the library's own scroll view shares its drags with the sheet.
  const Scroller = useSheetHosted() ? BottomSheetScrollView : ScrollView
  if (!scrolls) return <View style={[style, contentStyle]}>{children}</View>
  return (
    <Scroller
      style={style}
      contentContainerStyle={contentStyle}
      showsVerticalScrollIndicator
      bounces
      keyboardShouldPersistTaps="handled"
    >
      {children}
    </Scroller>
  )
}
