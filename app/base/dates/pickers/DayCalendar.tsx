import {
  daysFrom,
  mondayOf,
  monthKeyOfDay,
  shiftDay,
  shiftMonth,
  yearOfMonth,
} from '@fendles/core/dates/dayKeys'
import type { DayRange } from '@fendles/core/dates/dayRange'
import { monthName, spokenDayWording, WEEKDAY_LETTERS } from '@fendles/core/dates/dayWording'
import { AppText } from '@fendles/design'
import {
  CaretDownIcon,
  CaretLeftIcon,
  CaretRightIcon,
  type Glyph,
} from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { MonthGrid } from './MonthGrid'
import { PickerCell } from './PickerCell'

type Props = {
  day: string
  today: string
  /** Later days can't be selected. */
  lastDay?: string
  /** The selected range. `day` is its first or last day. */
  span?: DayRange
  onPick(day: string): void
}

export function DayCalendar({ day, today, lastDay, span, onPick }: Props) {
  const { color } = useTheme()
  const [month, setMonth] = useState(monthKeyOfDay(day))
  // Days that are years away would take dozens of taps from month to month.
  const [isYear, setIsYear] = useState(false)
  const year = yearOfMonth(month)
  const title = isYear ? String(year) : `${monthName(month)} ${year}`
  const unit = isYear ? 'year' : 'month'
  const turn = (by: number) => setMonth(shiftMonth(month, isYear ? by * 12 : by))
  const pickMonth = (picked: string) => {
    setMonth(picked)
    setIsYear(false)
  }
  const pick = (picked: string) => {
    setMonth(monthKeyOfDay(picked))
    onPick(picked)
  }
  return (
    <View testID="day-calendar">
      <View style={styles.head}>
        <View role="heading" aria-live="polite" style={styles.title}>
          <PlainPressable
            target="still"
            aria-expanded={isYear}
            onPress={() => setIsYear(!isYear)}
            style={styles.month}
          >
            <AppText type="headline">{title}</AppText>
            <CaretDownIcon color={color.tertiary} size={icon.row} />
          </PlainPressable>
        </View>
        <TurnButton glyph={CaretLeftIcon} label={`Previous ${unit}`} onPress={() => turn(-1)} />
        <TurnButton glyph={CaretRightIcon} label={`Next ${unit}`} onPress={() => turn(1)} />
      </View>
      <View style={[styles.week, isYear && styles.hidden]} aria-hidden>
        {WEEKDAY_LETTERS.map((letter, column) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: some weekdays share a letter, and their order never changes.
          <AppText key={column} type="caption" color={color.tertiary} style={styles.weekday}>
            {letter}
          </AppText>
        ))}
      </View>
      {isYear ? (
        <MonthGrid year={year} day={day} today={today} lastDay={lastDay} onPick={pickMonth} />
      ) : (
        <View role="radiogroup" aria-label={title}>
          {monthWeeks(month).map((days) => (
            <View key={days[0]} style={styles.week}>
              {days.map((key) => (
                <PickerCell
                  key={key}
                  label={String(Number(key.slice(8)))}
                  spokenLabel={spokenDay(key, today)}
                  selected={key === day}
                  marked={key === today}
                  within={span && span.from !== span.to && span.from <= key && key <= span.to}
                  faint={monthKeyOfDay(key) !== month}
                  disabled={lastDay !== undefined && key > lastDay}
                  onPress={() => pick(key)}
                  testID={`day-${key}`}
                />
              ))}
            </View>
          ))}
        </View>
      )}
    </View>
  )
}

function TurnButton({
  glyph: Drawing,
  ...button
}: {
  glyph: Glyph
  label: string
  onPress(): void
}) {
  return (
    <PlainPressable
      target="glyph"
      aria-label={button.label}
      onPress={button.onPress}
      style={styles.turn}
    >
      <Drawing color={useTheme().color.ink} size={icon.row} />
    </PlainPressable>
  )
}

function spokenDay(key: string, today: string): string {
  const spoken = spokenDayWording(key, today) ?? key
  return key === today ? `Today, ${spoken}` : spoken
}

const WEEKS = 6
const DAYS = 7

/** Always six weeks, so that the calendar's height doesn't change. */
function monthWeeks(monthKey: string): string[][] {
  const first = mondayOf(`${monthKey}-01`)
  return Array.from({ length: WEEKS }, (_, week) => daysFrom(shiftDay(first, week * DAYS), DAYS))
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: space.s2, minHeight: size.search },
  title: { flex: 1 },
  month: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: space.s1,
    minHeight: size.search,
    paddingHorizontal: space.s3,
  },
  turn: {
    width: size.search,
    height: size.search,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
  week: { flexDirection: 'row' },
  hidden: { opacity: 0 },
  weekday: { flex: 1, textAlign: 'center' },
})
