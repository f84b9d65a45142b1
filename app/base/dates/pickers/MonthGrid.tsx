import { monthKeyOfDay, monthKeysOfYear } from '@fendles/core/dates/dayKeys'
import { monthName } from '@fendles/core/dates/dayWording'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { StyleSheet, View } from 'react-native'
import { PickerCell } from './PickerCell'

type Props = {
  year: number
  day: string
  today: string
  /** Later months can't be selected. */
  lastDay?: string
  onPick(monthKey: string): void
}

/** The months of a year in six rows, as high as the weeks of a month in the calendar that it replaces. */
export function MonthGrid({ year, day, today, lastDay, onPick }: Props) {
  return (
    <View role="radiogroup" aria-label={String(year)}>
      {Array.from(batchesOf(monthKeysOfYear(year), 2), (months) => (
        <View key={months[0]} style={styles.row}>
          {months.map((key) => (
            <PickerCell
              key={key}
              label={monthName(key)}
              spokenLabel={monthName(key)}
              selected={key === monthKeyOfDay(day)}
              marked={key === monthKeyOfDay(today)}
              disabled={lastDay !== undefined && key > monthKeyOfDay(lastDay)}
              onPress={() => onPick(key)}
            />
          ))}
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({ row: { flexDirection: 'row' } })
