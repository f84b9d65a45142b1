import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size, space } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { useLayoutEffect, useRef, useState } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { dayNameRole } from './dayNameRole'
import { dayTitle, spokenDayTitle } from './dayTitle'

export type DayOnPage = { page: number; day: string }

export type DayNameProps = {
  /** The visible day and its neighbours, whose names slide in during a swipe. */
  days: readonly DayOnPage[]
  page: number
  position: SharedValue<number>
  todayKey: string
  onStep(step: 1 | -1): void
}

/** The name of each day slides in and out with its page. */
export function DayName({ days, page, position, todayKey, onStep }: DayNameProps) {
  const visibleDay = days.find((one) => one.page === page)
  const fontScale = Math.min(useFontScale(), MAX_FONT_SIZE_MULTIPLIER)
  const names = useRef<HostInstance>(null)
  const [width, setWidth] = useState(0)
  const measure = () => {
    // A hidden page measures 0.
    if (names.current?.offsetWidth) setWidth(names.current.offsetWidth)
  }
  useLayoutEffect(measure)
  return (
    <View
      ref={names}
      onLayout={measure}
      accessible
      {...dayNameRole}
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
      style={[styles.names, { flexBasis: MIN_WIDTH * fontScale }]}
    >
      {days.map((one) => (
        <SlidingName
          key={one.day}
          {...one}
          position={position}
          todayKey={todayKey}
          isShort={width < MIN_WIDTH_FOR_LONG_NAME * fontScale}
        />
      ))}
    </View>
  )
}

/** For "Wed 30 Sept", at normal text size. */
const MIN_WIDTH = 130
/** For "Wednesday 30 September", at normal text size. */
const MIN_WIDTH_FOR_LONG_NAME = 260

const FADE_SPEED = 1.3

type NameProps = DayOnPage & Pick<DayNameProps, 'position' | 'todayKey'> & { isShort: boolean }

function SlidingName({ page, day, position, todayKey, isShort }: NameProps) {
  const { ink, secondary, accent } = useTheme().color
  const { date, month } = dayTitle(day, todayKey, { short: isShort })
  const sliding = useAnimatedStyle(() => {
    const away = page - position.get()
    return {
      opacity: Math.max(0, 1 - FADE_SPEED * Math.abs(away)),
      transform: [{ translateX: `${100 * away}%` }],
    }
  })
  return (
    <Animated.View aria-hidden style={[styles.name, sliding]}>
      <AppText
        type="title"
        color={day === todayKey ? accent : ink}
        numberOfLines={1}
        style={styles.date}
      >
        {date}
      </AppText>
      <AppText type="subhead" color={secondary} numberOfLines={1} style={styles.month}>
        {month}
      </AppText>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  names: { flexGrow: 1, flexShrink: 1, minHeight: size.control, overflow: 'hidden' },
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
  // If there is too little room, only the month is cut off.
  date: { flexShrink: 0 },
  month: { flexShrink: 1 },
})
