import { type ReactNode, useState } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler'

type Props = {
  label: string
  /** The minimum is 0. */
  max: number
  now: number
  nowText?: string
  /** Also called while the finger moves outside the track. */
  onSlide(x: number, width: number): void
  /** Also called if the gesture is cancelled. */
  onSlideEnd?(x: number, width: number): void
  /** Called for an arrow key or a screen reader gesture. */
  onStep(direction: 1 | -1): void
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

export function SlideTrack({ label, max, now, nowText, onStep, ...track }: Props) {
  const [width, setWidth] = useState(0)
  const follow = ({ x }: { x: number }) => track.onSlide(x, width)
  // Starts with the first touch, so that the page doesn't scroll instead.
  const drag = usePanGesture({
    minDistance: 0,
    runOnJS: true,
    onBegin: follow,
    onUpdate: follow,
    onFinalize: ({ x }) => track.onSlideEnd?.(x, width),
  })
  return (
    <GestureDetector gesture={drag}>
      <View
        accessible
        // Not `role="slider"`, because VoiceOver then ignores swipes up and down. Browsers get that role from this one.
        accessibilityRole="adjustable"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={max}
        aria-valuenow={now}
        aria-valuetext={nowText}
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent: { actionName } }) =>
          onStep(actionName === 'increment' ? 1 : -1)
        }
        tabIndex={0}
        onKeyDown={(event) => {
          const direction = arrows[event.nativeEvent.key]
          if (direction === undefined) return
          // Prevents the page from scrolling.
          event.preventDefault()
          onStep(direction)
        }}
        onLayout={({ nativeEvent: { layout } }) => setWidth(layout.width)}
        style={track.style}
      >
        {track.children}
      </View>
    </GestureDetector>
  )
}

const arrows: Record<string, 1 | -1> = {
  ArrowRight: 1,
  ArrowUp: 1,
  ArrowLeft: -1,
  ArrowDown: -1,
}
