import { BottomSheetView, useBottomSheetInternal } from '@gorhom/bottom-sheet'
import { type ReactNode, useLayoutEffect } from 'react'
import {
  type BlurEvent,
  type FocusEvent,
  type LayoutChangeEvent,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native'
import { useKeyboardState } from 'react-native-keyboard-controller'
import { useAnimatedReaction, useSharedValue } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTheme } from '../theme/useTheme'
import { size, space } from '../tokens'
import { sheetMaxHeight } from './sheetRules'
import { useSheetEnd } from './useSheetEnd'

type Props = {
  /** The sheet is as high as its body, as far as there is room. */
  fitsContent: boolean
  grabber: boolean
  /** The body of a closing sheet can't be pressed any more. */
  reachable: boolean
  children: ReactNode
}

export function SheetBody({ fitsContent, grabber, reachable, children }: Props) {
  const keyboardRoom = useKeyboardRoom()
  const ownHeight = useOwnHeight()
  const maxHeight = sheetMaxHeight(useRoom())
  const paddingBottom = useSheetEnd()
  const pointerEvents = reachable ? 'auto' : 'none'
  const content = (
    <>
      {grabber && <Grabber />}
      {children}
    </>
  )
  if (!fitsContent)
    return (
      <View
        {...keyboardRoom}
        pointerEvents={pointerEvents}
        style={[styles.fill, { paddingBottom }]}
      >
        {content}
      </View>
    )
  return (
    <BottomSheetView
      {...keyboardRoom}
      {...ownHeight}
      pointerEvents={pointerEvents}
      focusHook={focusHook}
      style={{ maxHeight, paddingBottom }}
    >
      {content}
    </BottomSheetView>
  )
}

// As a layout effect it comes before those of a scroll view, which then takes over the gestures.
const focusHook = useLayoutEffect

/** What the status bar and the keyboard leave of the window. */
function useRoom(): number {
  const window = useWindowDimensions()
  const { top } = useSafeAreaInsets()
  const keyboard = useKeyboardState(({ isVisible, height }) => (isVisible ? height : 0))
  return window.height - top - keyboard
}

/** Shows that the sheet can be pulled. */
function Grabber() {
  const { stone } = useTheme().color
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.band}>
      <View style={[styles.grabber, { backgroundColor: stone }]} />
    </View>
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

const styles = StyleSheet.create({
  fill: { flex: 1 },
  band: { paddingTop: space.s2, paddingBottom: 7, alignItems: 'center' },
  grabber: {
    width: size.grabberWidth,
    height: size.grabberHeight,
    borderRadius: size.grabberHeight / 2,
  },
})
