import { BottomSheetView, useBottomSheetInternal } from '@gorhom/bottom-sheet'
import { type ReactNode, useLayoutEffect } from 'react'
import {
  type BlurEvent,
  type FocusEvent,
  type LayoutChangeEvent,
  StyleSheet,
  View,
} from 'react-native'
import { useAnimatedReaction, useSharedValue } from 'react-native-reanimated'

type Props = {
  /** The sheet is as high as its body, up to `maxHeight`. */
  fitsContent: boolean
  maxHeight: number
  /** The body of a closing sheet can't be pressed any more. */
  reachable: boolean
  children: ReactNode
}

export function SheetBody({ fitsContent, maxHeight, reachable, children }: Props) {
  const keyboardRoom = useKeyboardRoom()
  const ownHeight = useOwnHeight()
  const pointerEvents = reachable ? 'auto' : 'none'
  if (!fitsContent)
    return (
      <View {...keyboardRoom} pointerEvents={pointerEvents} style={styles.fill}>
        {children}
      </View>
    )
  // As a layout effect it comes before those of a scroll view, which then takes over the gestures.
  return (
    <BottomSheetView
      {...keyboardRoom}
      {...ownHeight}
      pointerEvents={pointerEvents}
      focusHook={useLayoutEffect}
      style={{ maxHeight }}
    >
      {children}
    </BottomSheetView>
  )
}

/** A scroll view in the body reports its own content as the height of the whole sheet. */
function useOwnHeight() {
  const { animatedLayoutState: layout } = useBottomSheetInternal()
  const height = useSharedValue(0)
  useAnimatedReaction(
    () => layout.get().contentHeight,
    (reported) => {
      const own = height.get()
      if (own === 0 || reported === own) return
      layout.modify((state) => {
        'worklet'
        state.contentHeight = own
        return state
      })
    },
  )
  return { onLayout: ({ nativeEvent }: LayoutChangeEvent) => height.set(nativeEvent.layout.height) }
}

/** Tells the library that the keyboard is for a field in this sheet, which then makes room for it. */
function useKeyboardRoom() {
  const { animatedKeyboardState: keyboard } = useBottomSheetInternal()
  return {
    onFocus({ nativeEvent }: FocusEvent) {
      keyboard.set((state) => ({ ...state, target: nativeEvent.target }))
    },
    onBlur({ nativeEvent }: BlurEvent) {
      if (keyboard.get().target !== nativeEvent.target) return
      keyboard.set((state) => ({ ...state, target: undefined }))
    },
  }
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
