import { at } from '@fendles/core/values/at'
import type { Breath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { DayCell } from './DayCell'
import { DayColumn } from './DayColumn'
import { DayFoot } from './DayFoot'
import type { MonthDrawing } from './monthDrawing'
import { spotOfWeek, type Week, yOf } from './monthList'
import { type Step, stepOpacity } from './monthZoom'
import { ThingShape } from './ThingShape'
import { WeekWithPills } from './WeekWithPills'
import { type DayBars, weekBars } from './weekBars'
import { DAY } from './weekLayout'
import { weekPills } from './weekPills'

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

type ZoomedWeekProps = { week: Week; step: Step; drawing: MonthDrawing }

function ZoomedWeek({ week, step, drawing }: ZoomedWeekProps) {
  const { heights, zoomed } = drawing
  const fading = useAnimatedStyle(() => ({
    opacity: stepOpacity(step, zoomed.height.get(), heights),
  }))
  return (
    // Hidden from screen readers, because the label of each day already lists its events and tasks.
    <Animated.View aria-hidden style={[styles.contents, fading]} testID={`month-look-${step}`}>
      <WeekContents week={week} step={step} drawing={drawing} />
    </Animated.View>
  )
}

function WeekContents({ week, step, drawing }: ZoomedWeekProps) {
  const { heights, lines, zone, days, breath } = drawing
  const contents = week.days.map(({ day }) => days(day))
  const layout = { height: heights[step], lines, zone }
  if (step === 1) {
    return <WeekWithBars week={week} days={weekBars(contents, layout)} breath={breath} />
  }
  const pills = weekPills(contents, { ...layout, showsTimes: step === 3 })
  return <WeekWithPills week={week} pills={pills} breath={breath} />
}

type WeekWithBarsProps = { week: Week; days: readonly DayBars[]; breath: Breath }

function WeekWithBars({ week, days, breath }: WeekWithBarsProps) {
  return days.map(({ day, bars, rest }, column) => (
    <DayColumn key={day} column={column} isFaint={!at(week.days, column).inMonth}>
      {bars.map(({ key, top, thing }) => (
        <ThingShape key={key} isBar thing={thing} breath={breath} style={[styles.bar, { top }]} />
      ))}
      <DayFoot rest={rest} breath={breath} />
    </DayColumn>
  ))
}

const styles = StyleSheet.create({
  row: { position: 'absolute', top: 0, left: DAY.gutter, right: DAY.gutter, overflow: 'hidden' },
  rule: { position: 'absolute', top: 0, left: 0, right: 0, height: 1 },
  cells: { flex: 1, flexDirection: 'row' },
  contents: { position: 'absolute', top: 0, left: 0, right: 0, bottom: 0, pointerEvents: 'none' },
  bar: { position: 'absolute', left: 4, right: 4, height: DAY.bar, borderRadius: DAY.bar / 2 },
})
