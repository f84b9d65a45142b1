import { layout, space } from '@fendles/design/tokens'
import { useScrollToTop } from 'expo-router'
import { type ReactNode, type RefObject, useRef } from 'react'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import Animated from 'react-native-reanimated'
import { screenColumn } from './screenColumn'
import { useFocusRoom } from './useFocusRoom'
import { useFrameInsets } from './useFrameInsets'
import { useFrameScroller } from './useFrameScroller'

type Props = {
  /** Of the column that holds the children. */
  style?: StyleProp<ViewStyle>
  ref?: RefObject<Animated.ScrollView | null>
  /** The content begins at the very top, under the chrome, such as a picture does. */
  reachesTop?: boolean
  testID?: string
  children: ReactNode
}

/** The scrolling content of a `ScreenFrame`, clear of the chrome above and below it. */
export function FrameScroll({ style, ref, reachesTop = false, testID, children }: Props) {
  const { top, pinnedTop, bottom } = useFrameInsets()
  const ownRef = useRef<Animated.ScrollView>(null)
  const scroll = ref ?? ownRef
  useScrollToTop(scroll)
  useFocusRoom(scroll)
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
