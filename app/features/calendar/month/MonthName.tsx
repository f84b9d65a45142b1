import { yearOfMonth } from '@fendles/core/dates/dayKeys'
import { monthName } from '@fendles/core/dates/dayWording'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import type { MonthDrawing } from './monthDrawing'
import { monthAt, spotOfMonth, yOf } from './monthList'
import { STEPS, type Step } from './monthZoom'
import { DAY } from './weekLayout'

type Props = {
  month: number
  drawing: MonthDrawing
  step: Step
  onZoom(by: number): void
}

/** The heading of a month. On phones, people who use a screen reader can zoom with its actions. */
export function MonthName({ month, drawing, step, onZoom }: Props) {
  const { accent, ink } = useTheme().color
  const { nameHeight, zoomed, todayKey } = drawing
  const monthKey = monthAt(month)
  const spot = spotOfMonth(month)
  const placed = useAnimatedStyle(() => {
    const heights = { name: nameHeight, week: zoomed.height.get() }
    return { transform: [{ translateY: yOf(spot, heights) + zoomed.shift.get() }] }
  })
  const isOtherYear = yearOfMonth(monthKey) !== yearOfMonth(todayKey)
  return (
    <Animated.View style={[styles.row, { height: nameHeight }, placed]}>
      <AppText
        type="headline"
        role="heading"
        aria-level={2}
        accessibilityActions={ZOOMS.filter(({ by }) => STEPS.some((one) => one === step + by))}
        onAccessibilityAction={({ nativeEvent }) => {
          const zoom = ZOOMS.find(({ name }) => name === nativeEvent.actionName)
          if (zoom) onZoom(zoom.by)
        }}
        numberOfLines={1}
        color={todayKey.startsWith(monthKey) ? accent : ink}
        testID={`month-name-${monthKey}`}
      >
        {monthName(monthKey) + (isOtherYear ? ` ${yearOfMonth(monthKey)}` : '')}
      </AppText>
    </Animated.View>
  )
}

const ZOOMS = [
  { name: 'more', label: 'Larger weeks', by: 1 },
  { name: 'less', label: 'Smaller weeks', by: -1 },
]

const styles = StyleSheet.create({
  row: {
    position: 'absolute',
    top: 0,
    left: DAY.gutter,
    right: DAY.gutter,
    justifyContent: 'flex-end',
    paddingHorizontal: 8,
    paddingBottom: 6,
  },
})
