import { minuteClockWording } from '@fendles/app/base/dates/whenWording'
import { withAlpha } from '@fendles/design/colour/colourText'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { DayText } from './DayText'
import { useDayActions } from './dayActions'
import type { PlacedSegment } from './dayLayout'
import type { CounterScale } from './useStretch'

type Props = {
  segment: PlacedSegment
  hourHeight: number
  gutter: number
  counterScale: CounterScale
}

export function HourRules({ segment, hourHeight, gutter, counterScale }: Props) {
  const { color, mode } = useTheme()
  const firstHour = segment.from / 60
  const count = (segment.to - segment.from) / 60
  const hours = Array.from({ length: count + 1 }, (_, n) => firstHour + n)
  const backgroundColor = withAlpha(color.ink, mode === 'dark' ? 0.1 : 0.08)
  return (
    // Hidden from screen readers. People who use one can create an event on this day with the capture button.
    <View aria-hidden style={styles.rules}>
      {hours.map((hour, n) => (
        <View key={hour} style={[styles.hour, { top: n * hourHeight }]}>
          <Animated.View style={[styles.label, { width: gutter }, counterScale]}>
            <DayText kind="hour" color={color.tertiary}>
              {hourLabel(hour, n === 0)}
            </DayText>
          </Animated.View>
          <View style={[styles.rule, { backgroundColor }]} />
          {n < count && <FreeHour hour={hour} left={gutter} height={hourHeight} />}
        </View>
      ))}
    </View>
  )
}

function FreeHour({ hour, left, height }: { hour: number; left: number; height: number }) {
  const { addEvent } = useDayActions()
  return (
    <PlainPressable
      target="still"
      tabIndex={-1}
      onPress={() => addEvent(hour)}
      testID={`hour-${hour}`}
      style={[styles.free, { left, height }]}
    />
  )
}

/** "am" and "pm" are only shown on the first hour and where they change. */
function hourLabel(hour: number, isFirst: boolean): string {
  const wording = minuteClockWording(hour * 60)
  return isFirst || hour % 12 === 0 ? wording : wording.replace(/[ap]m$/, '')
}

const styles = StyleSheet.create({
  rules: { ...StyleSheet.absoluteFill },
  hour: {
    position: 'absolute',
    left: 0,
    right: 0,
    height: 0,
    flexDirection: 'row',
    alignItems: 'center',
  },
  label: { alignItems: 'flex-start' },
  rule: { flex: 1, height: 1 },
  free: { position: 'absolute', top: 0, right: 0 },
})
