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
  /** Whether the sheet is as high as its content, up to the available height. */
  fitsContent: boolean
  grabber: boolean
  /** False while the sheet is closing, so that its content can't be pressed. */
  reachable: boolean
  children: ReactNode
}

export function SheetBody({ fitsContent, grabber, reachable, children }: Props) {
  const focusHandlers = useFocusHandlers()
  const { onLayout, keepHeight } = useContentHeight()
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
        {...focusHandlers}
        pointerEvents={pointerEvents}
        style={[styles.fill, { paddingBottom }]}
      >
        {content}
      </View>
    )
  return (
    <BottomSheetView
      {...focusHandlers}
      onLayout={onLayout}
      pointerEvents={pointerEvents}
      focusHook={focusHook}
      style={{ maxHeight, paddingBottom }}
    >
      <KeepSheetHeight value={keepHeight}>{content}</KeepSheetHeight>
    </BottomSheetView>
  )
}

// `@gorhom/bottom-sheet` lets the view that registered last control the sheet's gestures. With a layout effect, this
// view registers before the scroll views inside it, so that those can take over.
const focusHook = useLayoutEffect

function useRoom(): number {
  const window = useWindowDimensions()
  const { top } = useSafeAreaInsets()
  const keyboard = useKeyboardState(({ isVisible, height }) => (isVisible ? height : 0))
  return window.height - top - keyboard
}

function Grabber() {
  const { stone } = useTheme().color
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.band}>
      <View style={[styles.grabber, { backgroundColor: stone }]} />
    </View>
  )
}

/**
 * Measures the height of the content. `keepHeight` restores this height after a scroll view in the
 * sheet has overwritten it.
 */
function useContentHeight() {
  const { animatedLayoutState: layout } = useBottomSheetInternal()
  const height = useRef(0)
  const keepHeight = () => {
    const measured = height.current
    if (measured === 0) return
    layout.modify((state) => {
      'worklet'
      state.contentHeight = measured
      return state
    })
  }
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    height.current = nativeEvent.layout.height
  }
  return { onLayout, keepHeight }
}

/** Tells `@gorhom/bottom-sheet` that the focused field is in this sheet, so that the sheet moves above the keyboard. */
function useFocusHandlers() {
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
