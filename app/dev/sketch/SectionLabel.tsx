import { AppText } from '@fendles/design'
import { StyleSheet, View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { fonts, useTheme } from './useTheme'

type Props = {
  label: string
  color?: 'blue' | 'red' | 'green' | 'amber' | 'textMuted'
  squiggle?: boolean
}

export function SectionLabel({ label, color = 'blue', squiggle = true }: Props) {
  const paint = useTheme()[color]
  return (
    <View style={styles.line}>
      <AppText role="heading" aria-level={2} style={[styles.label, { color: paint }]}>
        {label}
      </AppText>
      {squiggle && (
        <Svg width={52} height={7} viewBox="0 0 52 7">
          <Path
            d="M2 4.5C12 2.5 24 5.5 36 3.5c7-1.1 11 .5 14-.1"
            stroke={paint}
            strokeWidth={1.8}
            strokeLinecap="round"
            fill="none"
          />
        </Svg>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 8 },
  label: { flexShrink: 1, fontFamily: fonts.hand, fontSize: 13, letterSpacing: 1 },
})
