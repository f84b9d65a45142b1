import { useTheme } from '@fendles/design/theme/useTheme'
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { DayCell } from './DayCell'
import type { MonthDrawing } from './monthDrawing'
import { spotOfWeek, type Week, yOf } from './monthList'
import type { Step } from './monthZoom'
import { DAY } from './weekLayout'
import { ZoomedWeek } from './ZoomedWeek'

type Props = {
  week: Week
  /** The zoom steps for which the contents are drawn. */
  steps: readonly Step[]
  drawing: MonthDrawing
  /** The day in this week that the Tab key moves the focus to, if any. */
  stop: string | undefined
}

// Without `memo`, every new week that scrolls into view would redraw all the others.
export const WeekRow = memo(function WeekRow({ week, steps, drawing, stop }: Props) {
  const { hairline } = useTheme().color
  const { nameHeight, zoomed } = drawing
  const spot = spotOfWeek(week.row)
  const placed = useAnimatedStyle(() => {
    const height = zoomed.height.get()
    const y = yOf(spot, { name: nameHeight, week: height }) + zoomed.shift.get()
    return { height, transform: [{ translateY: y }] }
  })
  return (
    <Animated.View style={[styles.row, placed]}>
      <View style={[styles.rule, { backgroundColor: hairline }]} />
      {steps.map((step) => (
        <ZoomedWeek key={step} week={week} step={step} drawing={drawing} />
      ))}
      <View style={styles.cells}>
        {week.days.map((weekDay) => (
          <DayCell
            key={weekDay.day}
            weekDay={weekDay}
            drawing={drawing}
            isStop={weekDay.day === stop}
          />
        ))}
      </View>
    </Animated.View>
  )
})

const styles = StyleSheet.create({
  row: { position: 'absolute', top: 0, left: DAY.gutter, right: DAY.gutter, overflow: 'hidden' },
  rule: { position: 'absolute', top: 0, left: 0, right: 0, height: 1 },
  cells: { flex: 1, flexDirection: 'row' },
})
