import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { useHeight } from '@fendles/app/base/frame/chrome/useHeight'
import { StyleSheet, View } from 'react-native'
import type { CalendarViewProps } from '../calendarView'
import { MonthColumn } from './MonthColumn'
import { useMonthStep } from './useMonthStep'
import { Weekdays } from './Weekdays'

export function MonthView({ onYear, ...props }: CalendarViewProps & { onYear(): void }) {
  const { top, bottom } = useFrameInsets()
  const pane = useHeight()
  const { step, setStep } = useMonthStep()
  return (
    <View style={[styles.view, { paddingTop: top }]} testID="month">
      <Weekdays />
      {/* Before the header is measured, the pane is too tall, and the list would open with today below the tab bar. */}
      {top > 0 && (
        <View {...pane.props} style={styles.view}>
          {pane.height > 0 && step !== null && (
            <MonthColumn
              {...props}
              step={step}
              onStep={setStep}
              onYear={onYear}
              height={pane.height}
              covered={bottom}
            />
          )}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ view: { flex: 1 } })
