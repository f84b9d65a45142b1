import { clockWording } from '@fendles/core/dates/dayWording'
import { twoDigits } from '@fendles/core/values/twoDigits'
import { spoken } from '@fendles/core/wording/spoken'
import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { PickerCell } from './PickerCell'

type Props = {
  /** "17:30", or null for no time. */
  time: string | null
  /** Says whose time it is if the sheet has several, for screen readers. */
  spokenLabel?: string
  onPick(time: string): void
  onClear?(): void
}

/** Every hour and every fifth minute, so that most times need only one or two taps. */
export function TimeGrid({ time, spokenLabel, onPick, onClear }: Props) {
  const hour = time?.slice(0, 2)
  const minute = time?.slice(3)
  return (
    <View testID="time-grid">
      <View style={styles.head}>
        <AppText type="headline" role="heading" style={styles.title}>
          Time
        </AppText>
        {time !== null && onClear && (
          <View>
            <TextButton label="No time" tone="accent" inset={false} onPress={onClear} />
          </View>
        )}
      </View>
      <View role="radiogroup" aria-label={spoken([spokenLabel, 'Hour'])}>
        {HOURS.map((hours) => (
          <View key={hours[0]} style={styles.row}>
            {hours.map((value) => (
              <PickerCell
                key={value}
                label={clockWording(`${value}:00`) ?? value}
                spokenLabel={clockWording(`${value}:00`) ?? value}
                selected={value === hour}
                onPress={() => onPick(`${value}:${minute ?? '00'}`)}
                testID={`hour-${value}`}
              />
            ))}
          </View>
        ))}
      </View>
      <View role="radiogroup" aria-label={spoken([spokenLabel, 'Minute'])} style={styles.minutes}>
        {MINUTES.map((minutes) => (
          <View key={minutes[0]} style={styles.row}>
            {minutes.map((value) => (
              <PickerCell
                key={value}
                label={`:${value}`}
                spokenLabel={`${Number(value)} minutes past`}
                selected={value === minute}
                disabled={hour === undefined}
                onPress={() => onPick(`${hour}:${value}`)}
                testID={`minute-${value}`}
              />
            ))}
          </View>
        ))}
      </View>
    </View>
  )
}

const PER_ROW = 6
const HOURS = rowsUpTo(24, 1)
const MINUTES = rowsUpTo(60, 5)

function rowsUpTo(end: number, step: number): string[][] {
  return Array.from({ length: end / step / PER_ROW }, (_, row) =>
    Array.from({ length: PER_ROW }, (_, index) => twoDigits((row * PER_ROW + index) * step)),
  )
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    minHeight: size.search,
    paddingHorizontal: space.s3,
  },
  title: { flex: 1 },
  row: { flexDirection: 'row' },
  minutes: { marginTop: space.s4 },
})
