import { monthAbbrev, weekdayAbbrev } from '@fendles/core/dates/dayWording'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families, textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { TEXT_MAX_SCALE } from '../month/weekLayout'
import { TIMELINE } from './timelineLayout'

type Props = { day: string; todayKey: string }

export function TimelineSpine({ day, todayKey }: Props) {
  const { accent, onAccent, tertiary, ink } = useTheme().color
  const isToday = day === todayKey
  const numberInk = day < todayKey ? tertiary : ink
  return (
    <View style={styles.spine}>
      {day.endsWith('-01') && (
        <AppText
          maxFontSizeMultiplier={TEXT_MAX_SCALE}
          color={accent}
          style={[styles.small, styles.month]}
        >
          {monthAbbrev(day)}
        </AppText>
      )}
      <AppText
        maxFontSizeMultiplier={TEXT_MAX_SCALE}
        color={isToday ? accent : tertiary}
        style={styles.small}
      >
        {weekdayAbbrev(day)}
      </AppText>
      <View style={[styles.square, isToday && { backgroundColor: accent }]}>
        <AppText
          maxFontSizeMultiplier={TEXT_MAX_SCALE}
          color={isToday ? onAccent : numberInk}
          style={styles.number}
        >
          {Number(day.slice(8))}
        </AppText>
      </View>
    </View>
  )
}

const SQUARE = 34

const styles = StyleSheet.create({
  spine: { width: TIMELINE.spine, alignItems: 'center', paddingTop: TIMELINE.top },
  small: { ...textStyles.countEyebrow, fontSize: 9.5, lineHeight: 12, letterSpacing: 0.8 },
  month: { position: 'absolute', top: TIMELINE.top - 10 },
  square: {
    minWidth: SQUARE,
    height: SQUARE,
    marginTop: 3,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
  number: {
    fontFamily: families.chivoExtraBold,
    fontSize: 20,
    lineHeight: 24,
    fontVariant: ['tabular-nums'],
  },
})
