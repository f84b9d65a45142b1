import { StyleSheet } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import type { MonthDrawing } from './monthDrawing'
import type { Week } from './monthList'
import { type Step, stepOpacity } from './monthZoom'
import { WeekWithBars } from './WeekWithBars'
import { WeekWithPills } from './WeekWithPills'
import { weekBars } from './weekBars'
import { weekPills } from './weekPills'

type Props = { week: Week; step: Step; drawing: MonthDrawing }

export function ZoomedWeek({ week, step, drawing }: Props) {
  const { heights, zoomed } = drawing
  const fading = useAnimatedStyle(() => ({
    opacity: stepOpacity(step, zoomed.height.get(), heights),
  }))
  return (
    // Hidden from screen readers, because the label of each day already lists its events and tasks.
    <Animated.View aria-hidden style={[styles.look, fading]} testID={`month-look-${step}`}>
      <Look week={week} step={step} drawing={drawing} />
    </Animated.View>
  )
}

function Look({ week, step, drawing }: Props) {
  const { heights, lines, zone, days, breath } = drawing
  const contents = week.days.map(({ day }) => days(day))
  const layout = { height: heights[step], lines, zone }
  if (step === 1) {
    return <WeekWithBars week={week} days={weekBars(contents, layout)} breath={breath} />
  }
  const pills = weekPills(contents, { ...layout, showsTimes: step === 3 })
  return <WeekWithPills week={week} pills={pills} breath={breath} />
}

const styles = StyleSheet.create({
  look: { position: 'absolute', top: 0, left: 0, right: 0, bottom: 0, pointerEvents: 'none' },
})
