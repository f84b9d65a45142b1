import { AppText, HeaderControl } from '@fendles/design'
import { families } from '@fendles/design/type/typography'
import { useRef } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import { usePageKeys } from './usePageKeys'

export function TodayButton({ todayKey, onPress }: { todayKey: string; onPress(): void }) {
  const number = Number(todayKey.slice(8))
  const icon = useRef<HostInstance>(null)
  // The Home key goes to today too, and the End key does nothing. By default, browsers would scroll to the start of the
  // calendar, in January 1970, or to its end, half a century from now.
  usePageKeys(icon, { Home: onPress, End: () => {} })
  return (
    <HeaderControl
      label="Today"
      onPress={onPress}
      testID="calendar-today"
      glyph={({ color }) => (
        <View ref={icon} style={[styles.icon, { borderColor: color }]}>
          <AppText color={color} allowFontScaling={false} style={styles.number}>
            {number}
          </AppText>
        </View>
      )}
    />
  )
}

const styles = StyleSheet.create({
  icon: {
    width: 20,
    height: 20,
    borderWidth: 1.5,
    borderTopWidth: 3.5,
    borderRadius: 5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  number: { fontFamily: families.sansBold, fontSize: 9.5, lineHeight: 13 },
})
