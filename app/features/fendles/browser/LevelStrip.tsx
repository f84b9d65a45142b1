import type { FendleId } from '@fendles/core/ids/recordId'
import { untouchable } from '@fendles/design/motion/untouchable'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated from 'react-native-reanimated'
import { type LevelNavigation, useLevelSlide } from './useLevelSlide'

type Props = LevelNavigation & {
  width: number
  renderLevel(parentId: FendleId | null, isInteractive: boolean): ReactNode
}

/** The visible level of the fendle tree. While it slides, neighbouring levels are drawn beside it. */
export function LevelStrip({ width, renderLevel, ...navigation }: Props) {
  const { panes, gesture, sliding } = useLevelSlide(navigation, width)
  return (
    <GestureDetector gesture={gesture}>
      <View style={styles.window}>
        <Animated.View style={[styles.strip, sliding]}>
          {panes.map(({ parentId, position }) => {
            const isInteractive = parentId === navigation.shown
            return (
              <View
                key={parentId ?? 'top'}
                {...(!isInteractive && untouchable)}
                style={[styles.pane, { width, left: position * width }]}
              >
                {renderLevel(parentId, isInteractive)}
              </View>
            )
          })}
        </Animated.View>
      </View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({
  window: { flex: 1, overflow: 'hidden' },
  strip: { flex: 1 },
  pane: { position: 'absolute', top: 0, bottom: 0 },
})
