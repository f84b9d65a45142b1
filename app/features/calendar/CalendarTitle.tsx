import { yearOfMonth } from '@fendles/core/dates/dayKeys'
import { monthName } from '@fendles/core/dates/dayWording'
import { AppText } from '@fendles/design'
import { CaretDownIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

export function CalendarTitle({ month, onPress }: { month: string; onPress(): void }) {
  const { tertiary } = useTheme().color
  const name = monthName(month)
  return (
    <PlainPressable
      target="chip"
      onPress={onPress}
      aria-label={`${name} ${yearOfMonth(month)}, choose a month`}
      testID="calendar-title"
      style={styles.title}
    >
      <AppText type="largeTitle" role="heading" aria-level={1} numberOfLines={1}>
        {name}
      </AppText>
      <CaretDownIcon color={tertiary} size={icon.row} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  title: { alignSelf: 'flex-start', flexDirection: 'row', alignItems: 'center', gap: space.s1 },
})
