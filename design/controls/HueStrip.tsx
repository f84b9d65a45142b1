import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { hexForHue, hueAtPosition, positionForHue } from '../colour/hueStrip'
import { radius } from '../tokens'
import { SlideTrack } from './SlideTrack'

const HANDLE = 28
/** The extra touch area above and below the strip. */
const REACH = 8
/** By how many degrees an arrow key or a screen reader gesture changes the hue. */
const STEP = 15
const LAST_HUE = 359

const stops = Array.from({ length: 13 }, (_, stop) => hexForHue(stop * 30))

/** Names for hues at equal distances, starting at 0 degrees. */
const NAMES = [
  'Raspberry',
  'Red',
  'Brown',
  'Ochre',
  'Olive',
  'Green',
  'Teal',
  'Petrol',
  'Blue',
  'Indigo',
  'Violet',
  'Purple',
] as const

const nameOf = (hue: number) => NAMES[Math.round((hue / 360) * NAMES.length) % NAMES.length]

type Props = { hue: number; onChange(hue: number): void }

export function HueStrip({ hue, onChange }: Props) {
  const [width, setWidth] = useState(0)
  const left = Math.min(Math.max(positionForHue(hue, width) - HANDLE / 2, 0), width - HANDLE)
  return (
    <SlideTrack
      label="Hue"
      max={LAST_HUE}
      now={Math.round(hue)}
      nowText={`${nameOf(hue)}, ${Math.round(hue)}`}
      onSlide={(x, length) => onChange(Math.min(hueAtPosition(x, length), LAST_HUE))}
      onStep={(direction) => onChange((hue + direction * STEP + 360) % 360)}
      style={styles.reach}
    >
      <View
        onLayout={({ nativeEvent: { layout } }) => setWidth(layout.width)}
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
    </SlideTrack>
  )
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
