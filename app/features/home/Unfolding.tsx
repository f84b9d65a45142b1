import { duration } from '@fendles/design/motion/motion'
import { layout } from '@fendles/design/tokens'
import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

type Props<Value> = {
  /** What there is to say; null folds the section away. */
  value: Value | null
  children(value: Value): ReactNode
}

/** What comes so soon after Home belongs to it, and must not push the page about. */
const BEGINNING_MS = 1000

/** A section of Home that comes and goes by itself. It keeps its last words while it goes. */
export function Unfolding<Value>({ value, children }: Props<Value>) {
  const [held, setHeld] = useState(value)
  const isBeginning = useRef(true)
  useEffect(() => {
    const end = setTimeout(() => {
      isBeginning.current = false
    }, BEGINNING_MS)
    return () => clearTimeout(end)
  }, [])
  if (value !== null && JSON.stringify(value) !== JSON.stringify(held)) setHeld(value)
  if (held === null) return null
  return (
    <Fold isOpen={value !== null} isBeginning={isBeginning} onFolded={() => setHeld(null)}>
      {children(held)}
    </Fold>
  )
}

type FoldProps = {
  isOpen: boolean
  isBeginning: RefObject<boolean>
  onFolded(): void
  children: ReactNode
}

/** What lies below moves on with it, not by a jump. */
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
    // The column's gap goes with it.
    marginBottom: -layout.sectionGap * (1 - open.get()),
    opacity: open.get(),
  }))
  return (
    <Animated.View style={room}>
      <Animated.View
        onLayout={({ nativeEvent: { layout: now } }) => {
          // Behind another page it measures nothing, and whoever comes back would find Home elsewhere.
          if (now.width > 0) setHeight(now.height)
        }}
        style={styles.content}
      >
        {children}
      </Animated.View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({ content: { position: 'absolute', left: 0, right: 0 } })
