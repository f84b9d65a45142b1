import { yearOfMonth } from '@fendles/core/dates/dayKeys'
import { AppText, SheetShell } from '@fendles/design'
import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import { CaretLeftIcon, CaretRightIcon } from '@fendles/design/glyphs/icons'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { MONTH_COUNT, monthAt } from '../month/monthList'
import { useCalendarDays } from '../useCalendarDays'
import { MonthBlock } from './MonthBlock'
import { dayInMonth, yearHeat } from './yearHeat'

type Props = {
  visible: boolean
  day: string
  todayKey: string
  onClose(): void
  onChoose(day: string): void
}

export function YearSheet({ visible, onClose, ...year }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose}>
      <Year {...year} />
    </AppSheet>
  )
}

const FIRST_YEAR = yearOfMonth(monthAt(0))
const LAST_YEAR = yearOfMonth(monthAt(MONTH_COUNT - 1))

function Year({ day, todayKey, onChoose }: Pick<Props, 'day' | 'todayKey' | 'onChoose'>) {
  const [year, setYear] = useState(yearOfMonth(day))
  const { days, isFetched, isError } = useCalendarDays(
    { from: `${year}-01-01`, to: `${year}-12-31` },
    todayKey,
  )
  const isKnown = isFetched && !isError
  return (
    <SheetShell
      label="Choose a month"
      testID="year"
      pinned={
        <View style={styles.head}>
          <GlyphButton
            label="Previous year"
            glyph={CaretLeftIcon}
            isDisabled={year === FIRST_YEAR}
            onPress={() => setYear(year - 1)}
          />
          <AppText type="title" role="heading" aria-live="polite" tabular>
            {year}
          </AppText>
          <GlyphButton
            label="Next year"
            glyph={CaretRightIcon}
            isDisabled={year === LAST_YEAR}
            onPress={() => setYear(year + 1)}
          />
        </View>
      }
    >
      <View style={styles.months}>
        {yearHeat(year, isKnown ? days : null, todayKey).map((month) => (
          <View key={month.monthKey} style={styles.month}>
            <MonthBlock
              month={month}
              isKnown={isKnown}
              onPress={() => onChoose(dayInMonth(month.monthKey, day))}
            />
          </View>
        ))}
      </View>
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: space.s2,
    paddingBottom: space.s2,
  },
  months: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    paddingHorizontal: layout.gutter - space.s2,
    rowGap: space.s4,
  },
  month: { width: '33.33%', paddingHorizontal: space.s2 },
})
