import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { WEEKDAY_LETTERS } from '@fendles/core/dates/dayWording'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import { DAY } from './weekLayout'

/** Hidden from screen readers, which read the weekday with each day. */
export function Weekdays() {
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

const styles = StyleSheet.create({
  row: { ...screenColumn, flexDirection: 'row', paddingHorizontal: DAY.gutter, paddingBottom: 4 },
  weekday: { flex: 1, textAlign: 'center' },
})
