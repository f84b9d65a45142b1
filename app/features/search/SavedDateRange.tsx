import { dayKeyWording } from '@fendles/core/dates/dayWording'
import type { SearchFilterChoices } from '@fendles/core/search/searchFilters'
import { Segmented } from '@fendles/design/controls/Segmented'
import { grid } from '@fendles/design/grid'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DayCalendar } from '../../base/dates/pickers/DayCalendar'

type Props = {
  filters: SearchFilterChoices
  today: string
  onChange(filters: SearchFilterChoices): void
}

export function SavedDateRange({ filters, today, onChange }: Props) {
  const { startDay = today, endDay = today } = filters
  const [picking, setPicking] = useState<'first' | 'last'>('first')
  // If the first day would be after the last, both become the picked day.
  const pick = (day: string) =>
    onChange(
      picking === 'first'
        ? { ...filters, startDay: day, endDay: day > endDay ? day : endDay }
        : { ...filters, endDay: day, startDay: day < startDay ? day : startDay },
    )
  return (
    <View style={styles.body}>
      <Segmented
        label="First or last day"
        items={[
          { label: `From ${dayKeyWording(startDay, today)}` },
          { label: `To ${dayKeyWording(endDay, today)}` },
        ]}
        active={picking === 'first' ? 0 : 1}
        onChange={(index) => setPicking(index === 0 ? 'first' : 'last')}
      />
      <DayCalendar
        day={picking === 'first' ? startDay : endDay}
        span={{ from: startDay, to: endDay }}
        today={today}
        onPick={pick}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  body: { gap: space.s3, marginHorizontal: grid.margin, marginVertical: space.s2 },
})
