import { useEffect, useState } from 'react'
import { useWindowDimensions } from 'react-native'
import { useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller'
import {
  type SharedValue,
  useAnimatedReaction,
  useDerivedValue,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { scheduleOnRN } from 'react-native-worklets'
import { mostText, type SheetRoom, sheetFrame, sheetRestTop } from './sheetGeometry'

type Heights = { textHeight: number; dockHeight: number; pageTextTop: SharedValue<number> }

/** The least room for words, so that the sheet needn't grow with the first lines. */
const EMPTY_TEXT = 96

/** Keeps the sheet's looks in step with keyboard, words and finger. */
export function useSheetFrame({ textHeight, dockHeight, pageTextTop }: Heights) {
  const { height: windowHeight } = useWindowDimensions()
  const { top: safeTop, bottom: safeBottom } = useSafeAreaInsets()
  // In browsers the window itself ends where the keyboard begins.
  const keyboard = useReanimatedKeyboardAnimation()
  /** From the docked sheet (0) to the page (1); below 0 while it is pulled down. */
  const growth = useSharedValue(0)
  const text = useSettling(Math.max(textHeight, EMPTY_TEXT))
  const dock = useSettling(dockHeight)

  const room = useDerivedValue<SheetRoom>(() => ({
    windowHeight,
    safeTop,
    safeBottom,
    keyboardHeight: -keyboard.height.get(),
    keyboardProgress: keyboard.progress.get(),
    dockHeight: dock.get(),
    textHeight: text.get(),
    pageTextTop: pageTextTop.get(),
  }))
  const frame = useDerivedValue(() => {
    const restTop = sheetRestTop(room.get())
    return sheetFrame(restTop * (1 - growth.get()), restTop, room.get())
  })

  const [visibleHeight, setVisibleHeight] = useState(0)
  useAnimatedReaction(
    () => {
      const { keyboardProgress } = room.get()
      // On its way, the keyboard would make the page measure itself anew on every frame.
      const isStill = keyboardProgress === 0 || keyboardProgress === 1
      return isStill ? Math.round(mostText(room.get())) : null
    },
    (now, before) => {
      if (now !== null && now !== before) scheduleOnRN(setVisibleHeight, now)
    },
  )
  return { room, frame, growth, visibleHeight }
}

/** Goes to each new height on a short way. */
function useSettling(height: number): SharedValue<number> {
  const shown = useSharedValue(height)
  useEffect(() => {
    const isFirst = shown.get() === 0
    shown.set(isFirst ? height : withTiming(height, { duration: 160 }))
  }, [shown, height])
  return shown
}
