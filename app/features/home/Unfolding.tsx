import { isSameValue } from '@fendles/core/values/isSameValue'
import { duration } from '@fendles/design/motion/motion'
import { layout } from '@fendles/design/tokens'
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

type Props<Value> = {
  /** Null hides the section. */
  value: Value | null
  children(value: Value): ReactNode
}

/**
 * Sections that appear within this time after the home screen opens aren't animated, because the movement would be
 * distracting.
 */
const NO_ANIMATION_MS = 1000

/**
 * A section of the home screen that appears and disappears with an animation. While it disappears, it keeps its last
 * content.
 */
export function Unfolding<Value>({ value, children }: Props<Value>) {
  const [shownValue, setShownValue] = useState(value)
  const isBeginning = useRef(true)
  useEffect(() => {
    const end = setTimeout(() => {
      isBeginning.current = false
    }, NO_ANIMATION_MS)
    return () => clearTimeout(end)
  }, [])
  if (value !== null && !isSameValue(value, shownValue)) setShownValue(value)
  if (shownValue === null) return null
  return (
    <Fold isOpen={value !== null} isBeginning={isBeginning} onFolded={() => setShownValue(null)}>
      {children(shownValue)}
    </Fold>
  )
}

type FoldProps = {
  isOpen: boolean
  isBeginning: RefObject<boolean>
  onFolded(): void
  children: ReactNode
}

function Fold({ isOpen, isBeginning, onFolded, children }: FoldProps) {
  const [height, setHeight] = useState<number | null>(null)
  const open = useSharedValue(0)
  useEffect(() => {
    if (height === null) return
    const ms = isBeginning.current ? 0 : duration.sheetDim
    open.set(
      withTiming(isOpen ? 1 : 0, { duration: ms }, (isDone) => {
        if (isDone && !isOpen) scheduleOnRN(onFolded)
      }),
    )
  }, [open, height, isOpen, isBeginning, onFolded])
  const room = useAnimatedStyle(() => ({
    height: (height ?? 0) * open.get(),
    // Also removes the gap below the section.
    marginBottom: -layout.sectionGap * (1 - open.get()),
    opacity: open.get(),
  }))
  return (
    <Animated.View style={room}>
      <Animated.View
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={styles.content}
      >
        {children}
      </Animated.View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({ content: { position: 'absolute', left: 0, right: 0 } })
