import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size, space } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { dayTitle, spokenDayTitle } from './dayTitle'

export type DayOnPage = { page: number; day: string }

type Props = {
  days: readonly DayOnPage[]
  page: number
  position: SharedValue<number>
  todayKey: string
  onStep(step: 1 | -1): void
}

/** The name of each day slides in and out with its page. */
export function DayName({ days, page, position, todayKey, onStep }: Props) {
  const visibleDay = days.find((one) => one.page === page)
  return (
    <View
      accessible
      role="heading"
      aria-level={1}
      aria-label={visibleDay && spokenDayTitle(visibleDay.day, todayKey)}
      accessibilityHint="Swipe up or down to change the day"
      accessibilityActions={[
        { name: 'increment', label: 'Next day' },
        { name: 'decrement', label: 'Previous day' },
      ]}
      onAccessibilityAction={({ nativeEvent }) =>
        onStep(nativeEvent.actionName === 'increment' ? 1 : -1)
      }
      testID="day-name"
      style={styles.names}
    >
      {days.map((one) => (
        <SlidingName key={one.day} {...one} position={position} todayKey={todayKey} />
      ))}
    </View>
  )
}

/** The longest name needs a window of this width, in points at normal text size. Narrower windows show short names. */
const MIN_WIDTH_FOR_LONG_NAME = 385

const FADE_SPEED = 1.3

type NameProps = DayOnPage & Pick<Props, 'position' | 'todayKey'>

function SlidingName({ page, day, position, todayKey }: NameProps) {
  const { ink, secondary, accent } = useTheme().color
  const room = useWindowDimensions().width / useFontScale()
  const { date, month } = dayTitle(day, todayKey, { short: room < MIN_WIDTH_FOR_LONG_NAME })
  const sliding = useAnimatedStyle(() => {
    const away = page - position.get()
    return {
      opacity: Math.max(0, 1 - FADE_SPEED * Math.abs(away)),
      transform: [{ translateX: `${100 * away}%` }],
    }
  })
  return (
    <Animated.View aria-hidden style={[styles.name, sliding]}>
      <AppText type="title" color={day === todayKey ? accent : ink} numberOfLines={1}>
        {date}
      </AppText>
      <AppText type="subhead" color={secondary} numberOfLines={1} style={styles.month}>
        {month}
      </AppText>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  names: { flex: 1, minHeight: size.control, overflow: 'hidden' },
  name: {
    position: 'absolute',
    left: 0,
    right: 0,
    top: 0,
    bottom: 0,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    pointerEvents: 'none',
  },
  month: { flexShrink: 1 },
})
