import { View } from 'react-native'
import type { SharedValue } from 'react-native-reanimated'
import { DrawnHours } from './DrawnHours'
import type { DayLayout } from './dayLayout'
import { FoldedHours } from './FoldedHours'
import type { QuietPeriod } from './quietHours'

type Props = {
  layout: DayLayout
  /** The current height of an hour in points while the person pinches. */
  live: SharedValue<number>
  /** Null on any day but today. */
  nowMinute: number | null
  /** The whole day has been read, so a gap between events really is empty. */
  isRead: boolean
  onOpen(period: QuietPeriod): void
}

export function DayHours({ layout, live, nowMinute, isRead, onOpen }: Props) {
  const { height, segments, sizes, hourHeight } = layout
  const heights = { live, hourHeight }
  return (
    <View style={{ height }}>
      {segments.map((segment) => {
        const holdsNow = nowMinute !== null && segment.from <= nowMinute && nowMinute < segment.to
        const minute = holdsNow ? nowMinute : null
        return segment.kind === 'fold' ? (
          <FoldedHours
            key={segment.from}
            fold={segment}
            heights={heights}
            gutter={sizes.gutter}
            holdsNow={holdsNow}
            isRead={isRead}
            onOpen={() => onOpen(segment.quietPeriod)}
          />
        ) : (
          <DrawnHours
            key={segment.from}
            segment={segment}
            heights={heights}
            sizes={sizes}
            nowMinute={minute}
          />
        )
      })}
    </View>
  )
}
