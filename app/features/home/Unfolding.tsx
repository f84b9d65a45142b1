import { duration } from '@fendles/design/motion/motion'
import { layout } from '@fendles/design/tokens'
import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

type Props<Value> = {
  /** What there is to say; null folds the section away. */
  value: Value | null
  children(value: Value): ReactNode
}

/** A section of Home that comes and goes by itself. It keeps its last words while it goes. */
export function Unfolding<Value>({ value, children }: Props<Value>) {
  const [held, setHeld] = useState(value)
  if (value !== null && JSON.stringify(value) !== JSON.stringify(held)) setHeld(value)
  if (held === null) return null
  return (
    <Fold isOpen={value !== null} onFolded={() => setHeld(null)}>
      {children(held)}
    </Fold>
  )
}

type FoldProps = { isOpen: boolean; onFolded(): void; children: ReactNode }

/** What lies below moves on with it, not by a jump. */
function Fold({ isOpen, onFolded, children }: FoldProps) {
  const [height, setHeight] = useState<number | null>(null)
  const open = useSharedValue(0)
  useEffect(() => {
    if (height === null) return
    open.set(
      withTiming(isOpen ? 1 : 0, { duration: duration.sheetDim }, (isDone) => {
        if (isDone && !isOpen) scheduleOnRN(onFolded)
      }),
    )
  }, [open, height, isOpen, onFolded])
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
