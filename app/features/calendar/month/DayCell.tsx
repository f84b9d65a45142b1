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
  /** The Tab key moves the focus to this day. */
  isStop: boolean
}

export function DayCell({ weekDay: { day, inMonth }, drawing, isStop }: Props) {
  const { color } = useTheme()
  const { todayKey, zone, days, lines } = drawing
  const isToday = day === todayKey
  const contents = days(day)
  return (
    <PlainPressable
      target="still"
      role="link"
      aria-label={daySpoken(contents, { todayKey, zone, shown: MAX_SPOKEN_THINGS })}
      // A week shared by two months is shown in both. Screen readers skip the other month's days.
      aria-hidden={!inMonth}
      // Only one day can be reached with Tab, and the arrow keys move on from there. Otherwise Tab would have to pass
      // every day.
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
          // Makes the background of today's number a circle at any text size.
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

/**
 * Screen readers only read this many events and tasks. Today can have far more, because it includes all overdue tasks.
 */
const MAX_SPOKEN_THINGS = 12

const DISC = 22
/** The line with the day's number is this much taller than the circle. */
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
