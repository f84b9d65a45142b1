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
import {
  MIN_TEXT_HEIGHT,
  maxTextHeight,
  type SheetRoom,
  sheetFrame,
  sheetRestTop,
} from './sheetGeometry'

type Heights = { textHeight: number; dockHeight: number; pageTextTop: SharedValue<number> }

export function useSheetFrame({ textHeight, dockHeight, pageTextTop }: Heights) {
  const { height: windowHeight } = useWindowDimensions()
  const { top: safeTop, bottom: safeBottom } = useSafeAreaInsets()
  // In browsers, the keyboard's height is always 0, and `windowHeight` shrinks instead.
  const keyboard = useReanimatedKeyboardAnimation()
  /** 0 is the docked sheet and 1 the full page. Negative while the sheet is pulled down. */
  const growth = useSharedValue(0)
  const text = useAnimatedHeight(Math.max(textHeight, MIN_TEXT_HEIGHT))
  const dock = useAnimatedHeight(dockHeight)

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
      // Wait until the keyboard has stopped moving. Otherwise the page would be laid out on every frame.
      const isStill = keyboardProgress === 0 || keyboardProgress === 1
      return isStill ? Math.round(maxTextHeight(room.get())) : null
    },
    (height, before) => {
      if (height !== null && height !== before) scheduleOnRN(setVisibleHeight, height)
    },
  )
  return { room, frame, growth, visibleHeight }
}

function useAnimatedHeight(height: number): SharedValue<number> {
  const shown = useSharedValue(height)
  useEffect(() => {
    const isFirst = shown.get() === 0
    shown.set(isFirst ? height : withTiming(height, { duration: 160 }))
  }, [shown, height])
  return shown
}
