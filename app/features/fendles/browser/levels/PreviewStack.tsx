import { FadeInOnce } from '@fendles/design/motion/FadeInOnce'
import { untouchable } from '@fendles/design/motion/untouchable'
import { radius, space } from '@fendles/design/tokens'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { useFrameInsets } from '../../../../base/frame/chrome/useFrameInsets'
import type { LevelPaneProps } from '../LevelPaneProps'
import { FendlePreviewPanel } from './FendlePreviewPanel'

const FADE_IN_MS = 140
const CARD_GAP = space.s4

type Props = LevelPaneProps & {
  /** How far the names are scrolled, and from one name to the next. */
  offset: SharedValue<number>
  pitch: number
}

/** The previews of the selected row and its neighbours, which move with the names. */
export function PreviewStack({ level, selectedId, offset, pitch, ...actions }: Props) {
  const { bottom } = useFrameInsets()
  const [height, setHeight] = useState(0)
  const selectedAt = level.rows.findIndex(({ id }) => id === selectedId)
  const first = Math.max(0, selectedAt - 1)
  return (
    <View style={[styles.window, { paddingBottom: bottom }]}>
      <View
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={styles.stack}
      >
        {level.rows.slice(first, selectedAt + 2).map((fendle, n) => (
          <StackCard
            key={fendle.id}
            index={first + n}
            pitch={pitch}
            panelPitch={height + CARD_GAP}
            scrollOffset={offset}
            isInteractive={fendle.id === selectedId}
          >
            <FadeInOnce durationMs={FADE_IN_MS} style={styles.fill}>
              <FendlePreviewPanel
                {...actions}
                fendle={fendle}
                matchPath={level.matchPaths.get(fendle.id)}
                style={styles.panel}
              />
            </FadeInOnce>
          </StackCard>
        ))}
      </View>
    </View>
  )
}

type CardProps = {
  index: number
  pitch: number
  panelPitch: number
  scrollOffset: SharedValue<number>
  isInteractive: boolean
  children: ReactNode
}

function StackCard({ index, pitch, panelPitch, scrollOffset, isInteractive, children }: CardProps) {
  const following = useAnimatedStyle(() => {
    const distance = index - scrollOffset.get() / pitch
    const far = Math.min(1, Math.abs(distance))
    return {
      opacity: 1 - far,
      transform: [{ translateY: distance * panelPitch }, { scale: 1 - 0.04 * far }],
    }
  })
  return (
    <Animated.View
      {...(!isInteractive && untouchable)}
      style={[StyleSheet.absoluteFill, following]}
    >
      {children}
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  window: { flex: 1, overflow: 'hidden' },
  stack: { flex: 1, maxHeight: 480 },
  fill: { flex: 1 },
  // It grows out of the screen's edge.
  panel: { flex: 1, borderTopRightRadius: 0, borderBottomRightRadius: 0, borderRadius: radius.xl },
})
