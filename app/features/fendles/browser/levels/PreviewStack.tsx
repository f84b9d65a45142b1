import { clipped } from '@fendles/app/base/frame/chrome/clipped'
import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { FadeInOnce } from '@fendles/design/motion/FadeInOnce'
import { untouchable } from '@fendles/design/motion/untouchable'
import { layout, radius, space } from '@fendles/design/tokens'
import { type ReactNode, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import type { NameListProps } from './NameListProps'

const FADE_IN_MS = 140
const CARD_GAP = space.s4

type Props<Row extends { id: string }> = Pick<
  NameListProps<Row>,
  'rows' | 'selectedId' | 'renderPanel'
> & {
  /** The scroll position of the names. `pitch` is the distance from one name to the next. */
  offset: SharedValue<number>
  pitch: number
  /**
   * The keyboard focus has moved into the preview. If the preview is out of view, the list must scroll back to the
   * selected row.
   */
  onFocus(): void
}

/** The previews of the selected row and its neighbours, which move along with the names. */
export function PreviewStack<Row extends { id: string }>(props: Props<Row>) {
  const { rows, selectedId, renderPanel, offset, pitch, onFocus } = props
  const { bottom } = useFrameInsets()
  const [height, setHeight] = useState(0)
  const isAtEdge = useWindowDimensions().width <= screenColumn.maxWidth
  const selectedAt = rows.findIndex(({ id }) => id === selectedId)
  const first = Math.max(0, selectedAt - 1)
  return (
    <View
      onFocus={onFocus}
      style={[styles.window, clipped, !isAtEdge && styles.inColumn, { paddingBottom: bottom }]}
    >
      <View
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={styles.stack}
      >
        {rows.slice(first, selectedAt + 2).map((row, n) => (
          <StackCard
            key={row.id}
            index={first + n}
            pitch={pitch}
            panelPitch={height + CARD_GAP}
            scrollOffset={offset}
            isLast={first + n === rows.length - 1}
            isInteractive={row.id === selectedId}
          >
            <FadeInOnce durationMs={FADE_IN_MS} style={styles.fill}>
              {renderPanel(row, [styles.panel, isAtEdge && styles.atEdge])}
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
  isLast: boolean
  isInteractive: boolean
  children: ReactNode
}

function StackCard({ index, pitch, panelPitch, scrollOffset, isLast, ...props }: CardProps) {
  const { isInteractive, children } = props
  const following = useAnimatedStyle(() => {
    const scrolled = index - scrollOffset.get() / pitch
    // The last preview stays while the list's footer is scrolled into view.
    const distance = isLast ? Math.max(0, scrolled) : scrolled
    const fade = Math.min(1, Math.abs(distance))
    return {
      opacity: 1 - fade,
      transform: [{ translateY: distance * panelPitch }, { scale: 1 - 0.04 * fade }],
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
  window: { flex: 1 },
  stack: { flex: 1, maxHeight: 480 },
  fill: { flex: 1 },
  inColumn: { paddingRight: layout.gutter },
  panel: { flex: 1, borderRadius: radius.xl },
  // No rounded corners where the preview touches the screen's edge.
  atEdge: { borderTopRightRadius: 0, borderBottomRightRadius: 0 },
})
