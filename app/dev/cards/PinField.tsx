import { StyleSheet, View } from 'react-native'
import type { BlockPin } from './noteBlockContent'
import { projectPins } from './projectPins'

const DOT = 8

/** A map without a background: only the dots of the places, spread over the whole area. */
export function PinField({ pins, color }: { pins: readonly BlockPin[]; color: string }) {
  return projectPins(pins).map(({ key, x, y }) => (
    <View
      key={key}
      style={[styles.dot, { left: `${x * 100}%`, top: `${y * 100}%`, backgroundColor: color }]}
    />
  ))
}

const styles = StyleSheet.create({
  dot: {
    position: 'absolute',
    width: DOT,
    height: DOT,
    borderRadius: DOT / 2,
    transform: [{ translateX: -DOT / 2 }, { translateY: -DOT / 2 }],
  },
})
