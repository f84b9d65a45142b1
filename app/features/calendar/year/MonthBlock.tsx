import { AppText } from '@fendles/design'
import { withAlpha } from '@fendles/design/colour/colourText'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import type { Palette } from '@fendles/design/palettes'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import { useId } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Defs, Ellipse, RadialGradient, Stop } from 'react-native-svg'
import { TEXT_MAX_SCALE } from '../month/weekLayout'
import type { Heat, YearDay, YearMonth } from './yearHeat'

type Props = {
  month: YearMonth
  /** False while the year's contents are loading, or if that failed. The squares are then only outlined. */
  isKnown: boolean
  onPress(): void
}

export function MonthBlock({ month, isKnown, onPress }: Props) {
  const { accent, ink } = useTheme().color
  const { firstColumn, days } = month
  const cells = Array.from({ length: WEEKS * 7 }, (_, index) => days[index - firstColumn])
  const weeks = Array.from({ length: WEEKS }, (_, week) => cells.slice(week * 7, week * 7 + 7))
  return (
    <PlainPressable
      target="chip"
      aria-label={month.spokenLabel}
      onPress={onPress}
      testID={`year-${month.monthKey}`}
      style={styles.block}
    >
      <View style={styles.weeks}>
        {weeks.map((week, row) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the order of weeks never changes.
          <View key={row} style={styles.week}>
            {week.map((day, column) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the order of days never changes.
              <Square key={column} day={day} isKnown={isKnown} />
            ))}
          </View>
        ))}
      </View>
      <Glow />
      <View style={styles.over}>
        <AppText
          color={month.isCurrent ? accent : ink}
          maxFontSizeMultiplier={TEXT_MAX_SCALE}
          style={styles.name}
        >
          {month.name}
        </AppText>
      </View>
    </PlainPressable>
  )
}

function Square({ day, isKnown }: { day: YearDay | undefined; isKnown: boolean }) {
  const { color } = useTheme()
  if (day === undefined) return <View style={styles.square} />
  const ground = isKnown
    ? { backgroundColor: heatColour(color, day.heat) }
    : { borderWidth: StyleSheet.hairlineWidth, borderColor: color.hairlineOnCard }
  return (
    <View
      style={[styles.square, ground, day.isToday && { borderWidth: 1.5, borderColor: color.ink }]}
    />
  )
}

function heatColour(color: Palette, heat: Heat): string {
  if (heat === 0) return color.stone
  return withAlpha(color.accent, { 1: 0.25, 2: 0.55, 3: 1 }[heat])
}

/** Keeps the month's name readable on top of the squares. */
function Glow() {
  const id = useId()
  const { sheet } = useTheme().color
  return (
    <Svg style={styles.over} viewBox="0 0 100 100" preserveAspectRatio="none">
      <Defs>
        <RadialGradient id={id} cx="50%" cy="50%" r="50%">
          <Stop offset="0" stopColor={sheet} stopOpacity={0.94} />
          <Stop offset="0.45" stopColor={sheet} stopOpacity={0.72} />
          <Stop offset="1" stopColor={sheet} stopOpacity={0} />
        </RadialGradient>
      </Defs>
      <Ellipse cx={50} cy={50} rx={52} ry={38} fill={`url(#${id})`} />
    </Svg>
  )
}

const WEEKS = 6

const styles = StyleSheet.create({
  block: { flex: 1 },
  weeks: { gap: 2 },
  week: { flexDirection: 'row', gap: 2 },
  square: { flex: 1, aspectRatio: 1, borderRadius: 1.5 },
  over: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    bottom: 0,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  name: { fontFamily: families.chivoExtraBold, fontSize: 22, lineHeight: 26, letterSpacing: -0.4 },
})
