import { openDay } from '@fendles/app/base/frame/navigation/openDay'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import type { Breath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { ringInside } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import type { CalendarDay } from '../calendarDays'
import { daySpoken } from '../daySpoken'
import { markOf } from '../month/dayMark'
import { TEXT_MAX_SCALE } from '../month/weekLayout'
import { TimelinePill } from './TimelinePill'
import { TimelineSpine } from './TimelineSpine'
import { MAX_PILLS, TIMELINE } from './timelineLayout'

type Props = {
  contents: CalendarDay
  todayKey: string
  zone: string
  breath: Breath
  /** The Tab key moves the focus to this day. */
  isStop: boolean
  top: number
  height: number
}

export function TimelineRow({ contents, todayKey, zone, breath, isStop, top, height }: Props) {
  const { hairline, tertiary } = useTheme().color
  const { day } = contents
  const mark = markOf(contents)
  // A mark for missing data takes up one of the `MAX_PILLS` places.
  const things = contents.things.slice(0, mark ? MAX_PILLS - 1 : MAX_PILLS)
  const more = contents.things.length - things.length
  const pills = mark ? [...things, mark] : things
  return (
    <PlainPressable
      target="still"
      role="link"
      aria-label={daySpoken(contents, { todayKey, zone, shown: MAX_PILLS })}
      // Only one day can be reached with Tab, and the arrow keys move on from there. Otherwise nobody would get past a
      // hundred years of days.
      tabIndex={isStop ? 0 : -1}
      onPress={() => openDay(day)}
      testID={`timeline-day-${day}`}
      style={[styles.row, { top, height }]}
    >
      <TimelineSpine day={day} todayKey={todayKey} />
      <View style={styles.things}>
        {pills.map((thing) => (
          <TimelinePill
            key={typeof thing === 'string' ? thing : thing.key}
            thing={thing}
            day={day}
            todayKey={todayKey}
            zone={zone}
            breath={breath}
          />
        ))}
        {more > 0 && (
          <AppText color={tertiary} maxFontSizeMultiplier={TEXT_MAX_SCALE} style={styles.more}>
            {more} more
          </AppText>
        )}
      </View>
      <RowSeparator color={hairline} left={TIMELINE.spine} right={0} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: { position: 'absolute', left: 0, right: 0, flexDirection: 'row', ...ringInside },
  things: { flex: 1, minWidth: 0, paddingTop: TIMELINE.top, gap: TIMELINE.gap, paddingRight: 16 },
  more: {
    fontFamily: families.sansMedium,
    fontSize: 11,
    lineHeight: 13,
    marginTop: 2 - TIMELINE.gap,
    paddingLeft: 8,
  },
})
