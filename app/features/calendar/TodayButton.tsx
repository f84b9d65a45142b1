import { AppText, HeaderControl } from '@fendles/design'
import { families } from '@fendles/design/type/typography'
import { useRef } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import { usePageKeys } from './usePageKeys'

/** A button with today's date that returns to today. So does the Home key, which would lead to the year 1970. */
export function TodayButton({ todayKey, onPress }: { todayKey: string; onPress(): void }) {
  const number = Number(todayKey.slice(8))
  const leaf = useRef<HostInstance>(null)
  usePageKeys(leaf, { Home: onPress })
  return (
    <HeaderControl
      label="Today"
      onPress={onPress}
      testID="calendar-today"
      glyph={({ color }) => (
        <View ref={leaf} style={[styles.leaf, { borderColor: color }]}>
          <AppText color={color} allowFontScaling={false} style={styles.number}>
            {number}
          </AppText>
        </View>
      )}
    />
  )
}

const styles = StyleSheet.create({
  leaf: {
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
