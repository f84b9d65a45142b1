import { BottomSheetView, useBottomSheetInternal } from '@gorhom/bottom-sheet'
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import {
  type BlurEvent,
  type FocusEvent,
  type LayoutChangeEvent,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native'
import { useKeyboardState } from 'react-native-keyboard-controller'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTheme } from '../theme/useTheme'
import { size, space } from '../tokens'
import { KeepSheetHeight } from './sheetContexts'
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
  const { onLayout, keepHeight } = useOwnHeight()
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
      onLayout={onLayout}
      pointerEvents={pointerEvents}
      focusHook={focusHook}
      style={{ maxHeight, paddingBottom }}
    >
      <KeepSheetHeight value={keepHeight}>{content}</KeepSheetHeight>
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

/** The height of the sheet, and the way to keep it when the library has taken another for it. */
function useOwnHeight() {
  const { animatedLayoutState: layout } = useBottomSheetInternal()
  const height = useRef(0)
  const keepHeight = () => {
    const own = height.current
    if (own === 0) return
    layout.modify((state) => {
      'worklet'
      state.contentHeight = own
      return state
    })
  }
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    height.current = nativeEvent.layout.height
  }
  return { onLayout, keepHeight }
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
