import { layout, space } from '@fendles/design/tokens'
import { useScrollToTop } from 'expo-router'
import { type ReactNode, type RefObject, useRef } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { screenColumn } from './screenColumn'
import { useFrameInsets } from './useFrameInsets'
import { useFrameScroller } from './useFrameScroller'

type Props = {
  style?: StyleProp<ViewStyle>
  ref?: RefObject<Animated.ScrollView | null>
  /** The content begins at the top edge, behind the header, as for a large image. */
  reachesTop?: boolean
  testID?: string
  children: ReactNode
}

export function FrameScroll({ style, ref, reachesTop = false, testID, children }: Props) {
  const { top, pinnedTop, bottom } = useFrameInsets()
  const ownRef = useRef<Animated.ScrollView>(null)
  const scroll = ref ?? ownRef
  useScrollToTop(scroll)
  return (
    <Animated.ScrollView
      ref={scroll}
      {...useFrameScroller()}
      testID={testID}
      keyboardShouldPersistTaps="handled"
      contentInsetAdjustmentBehavior="never"
      scrollIndicatorInsets={{ top: pinnedTop, bottom }}
      contentContainerStyle={[
        styles.column,
        { paddingTop: reachesTop ? 0 : top + space.s2, paddingBottom: bottom },
        style,
      ]}
    >
      {children}
    </Animated.ScrollView>
  )
}

const styles = StyleSheet.create({
  column: { ...screenColumn, paddingHorizontal: layout.gutter, gap: layout.sectionGap },
})
