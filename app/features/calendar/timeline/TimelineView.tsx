import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { useHeight } from '@fendles/app/base/frame/chrome/useHeight'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useFontScale } from '@fendles/design/type/fontScale'
import { StyleSheet, View } from 'react-native'
import type { CalendarViewProps } from '../calendarView'
import { textScaleOf } from '../month/weekLayout'
import { TimelineList } from './TimelineList'
import { TimelineRow } from './TimelineRow'
import { timelineRowHeight } from './timelineLayout'

export function TimelineView(props: CalendarViewProps) {
  const { days, todayKey } = props
  const { top, bottom } = useFrameInsets()
  const pane = useHeight()
  const zone = useActiveTimezone()
  const breath = useSkeletonBreath()
  const rowHeight = timelineRowHeight(textScaleOf(useFontScale()))
  return (
    <View style={[styles.view, { paddingTop: top }]} testID="timeline">
      <View {...pane.props} style={styles.view}>
        {pane.height > 0 && (
          <TimelineList
            {...props}
            height={pane.height}
            covered={bottom}
            rowHeight={rowHeight}
            renderDay={(dayKey, y) => (
              <TimelineRow
                key={dayKey}
                contents={days(dayKey)}
                todayKey={todayKey}
                zone={zone}
                breath={breath}
                isStop={dayKey === props.day}
                height={rowHeight}
                top={y}
              />
            )}
          />
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({ view: { flex: 1 } })
