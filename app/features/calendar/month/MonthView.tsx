import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { useHeight } from '@fendles/app/base/frame/chrome/useHeight'
import { useLibraryFact } from '@fendles/app/base/library/useLibraryFact'
import { WEEKDAY_LETTERS } from '@fendles/core/dates/dayWording'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { CalendarViewProps } from '../calendarView'
import { MonthColumn } from './MonthColumn'
import { DEFAULT_STEP, MONTH_STEP_FACT, STEPS, type Step } from './monthZoom'
import { DAY } from './weekLayout'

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

/** Hidden from screen readers, which read the weekday with each day. */
function Weekdays() {
  const { tertiary } = useTheme().color
  return (
    <View aria-hidden style={styles.row}>
      {WEEKDAY_LETTERS.map((letter, column) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: some weekdays share a letter, and their order never changes.
        <AppText key={column} type="caption" color={tertiary} style={styles.weekday}>
          {letter}
        </AppText>
      ))}
    </View>
  )
}

/** The saved zoom step of the month view. `step` is null until it has been loaded. */
function useMonthStep() {
  const { value, isLoading, setValue } = useLibraryFact(MONTH_STEP_FACT)
  const [chosen, setChosen] = useState<Step | null>(null)
  return {
    step: chosen ?? (isLoading ? null : stepOf(value)),
    setStep(step: Step) {
      setChosen(step)
      setValue(String(step))
    },
  }
}

function stepOf(text: string | null): Step {
  return STEPS.find((step) => String(step) === text?.trim()) ?? DEFAULT_STEP
}

const styles = StyleSheet.create({
  view: { flex: 1 },
  row: { ...screenColumn, flexDirection: 'row', paddingHorizontal: DAY.gutter, paddingBottom: 4 },
  weekday: { flex: 1, textAlign: 'center' },
})
