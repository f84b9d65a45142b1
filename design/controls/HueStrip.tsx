import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureDetector, usePanGesture } from 'react-native-gesture-handler'
import { hexForHue, hueAtPosition, positionForHue } from '../colour/hueStrip'
import { radius } from '../tokens'

const HANDLE = 28
/** What a finger may miss the strip by, above and below it. */
const REACH = 8
/** A press of an arrow key, or a swipe of the screen reader. */
const STEP = 15
const LAST_HUE = 359

const stops = Array.from({ length: 13 }, (_, stop) => hexForHue(stop * 30))

type Props = { hue: number; onChange(hue: number): void }

/** The circle of hues as a strip, with a handle to drag. */
export function HueStrip({ hue, onChange }: Props) {
  const [width, setWidth] = useState(0)
  const follow = ({ x }: { x: number }) => onChange(Math.min(hueAtPosition(x, width), LAST_HUE))
  const step = (by: number) => onChange((hue + by + 360) % 360)
  // From the first touch on, so that the page doesn't scroll away under the finger.
  const drag = usePanGesture({ minDistance: 0, runOnJS: true, onBegin: follow, onUpdate: follow })
  const left = Math.min(Math.max(positionForHue(hue, width) - HANDLE / 2, 0), width - HANDLE)
  return (
    <GestureDetector gesture={drag}>
      <View
        role="slider"
        aria-label="Hue"
        aria-valuemin={0}
        aria-valuemax={LAST_HUE}
        aria-valuenow={Math.round(hue)}
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent: { actionName } }) =>
          step(actionName === 'increment' ? STEP : -STEP)
        }
        tabIndex={0}
        onKeyDown={(event) => {
          const by = arrowSteps[event.nativeEvent.key]
          if (by === undefined) return
          // Otherwise the page scrolls.
          event.preventDefault()
          step(by)
        }}
        onLayout={({ nativeEvent: { layout } }) => setWidth(layout.width)}
        style={styles.reach}
      >
        <View
          style={[
            styles.strip,
            { backgroundImage: `linear-gradient(to right, ${stops.join(', ')})` },
          ]}
        >
          {width > 0 && (
            <View style={[styles.handle, { left }]}>
              <View style={[styles.colour, { backgroundColor: hexForHue(hue) }]} />
            </View>
          )}
        </View>
      </View>
    </GestureDetector>
  )
}

const arrowSteps: Record<string, number> = {
  ArrowRight: STEP,
  ArrowUp: STEP,
  ArrowLeft: -STEP,
  ArrowDown: -STEP,
}

const styles = StyleSheet.create({
  reach: { marginVertical: -REACH, paddingVertical: REACH, borderRadius: radius.md },
  strip: { height: HANDLE, borderRadius: radius.pill },
  handle: {
    position: 'absolute',
    width: HANDLE,
    height: HANDLE,
    borderRadius: HANDLE / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#FFFFFF',
    boxShadow: '0 1px 4px rgba(0,0,0,0.3)',
  },
  colour: { width: 20, height: 20, borderRadius: 10 },
})
