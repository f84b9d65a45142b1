import { openDay } from '@fendles/app/base/frame/navigation/openDay'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { ringInside } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import { StyleSheet } from 'react-native'
import { daySpoken } from '../daySpoken'
import { FAINT } from './DayColumn'
import type { MonthDrawing } from './monthDrawing'
import type { WeekDay } from './monthList'
import { TEXT_MAX_SCALE } from './weekLayout'

type Props = {
  weekDay: WeekDay
  drawing: MonthDrawing
  /** Where Tab leads into the months. */
  isStop: boolean
}

/** A day of the month: its number, and the way to its page. */
export function DayCell({ weekDay: { day, inMonth }, drawing, isStop }: Props) {
  const { color } = useTheme()
  const { todayKey, zone, days, lines } = drawing
  const isToday = day === todayKey
  const contents = days(day)
  return (
    <PlainPressable
      target="still"
      role="link"
      aria-label={daySpoken(contents, { todayKey, zone, shown: MAX_SPOKEN_TASKS })}
      // Where another month shows the day too, screen readers and the keyboard find it there alone.
      aria-hidden={!inMonth}
      // The arrow keys lead on from there: Tab would never reach the end of all months.
      tabIndex={inMonth && isStop ? 0 : -1}
      onPress={() => openDay(day)}
      testID={inMonth ? `month-day-${day}` : undefined}
      style={styles.cell}
    >
      <AppText
        color={isToday ? color.onAccent : color.ink}
        maxFontSizeMultiplier={TEXT_MAX_SCALE}
        style={[
          styles.number,
          // As wide as its line is high, at any text size.
          { minWidth: lines.date - DISC_ROOM },
          isToday && [styles.today, { backgroundColor: color.accent }],
          !inMonth && styles.faint,
        ]}
      >
        {Number(day.slice(8))}
      </AppText>
    </PlainPressable>
  )
}

/** Of today, which has all tasks that are late, nobody wants to hear more. */
const MAX_SPOKEN_TASKS = 12

const DISC = 22
/** What the block of the date has besides. */
const DISC_ROOM = 4

const styles = StyleSheet.create({
  cell: { flex: 1, alignItems: 'center', paddingTop: 2, ...ringInside },
  faint: { opacity: FAINT },
  number: {
    fontFamily: families.sansMedium,
    fontSize: 13,
    lineHeight: DISC,
    textAlign: 'center',
    fontVariant: ['tabular-nums'],
  },
  today: { borderRadius: DISC, overflow: 'hidden', fontFamily: families.sansBold },
})
