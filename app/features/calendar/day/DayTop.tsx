import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { useTopPadding } from '@fendles/app/base/frame/chrome/useTopPadding'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { openSearch } from '@fendles/app/base/frame/navigation/openSearch'
import { HeaderControl } from '@fendles/design'
import { CaretLeftIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { SharedValue } from 'react-native-reanimated'
import { DayName, type DayOnPage } from './DayName'
import { DaySteps } from './DaySteps'

type Props = {
  /** The visible day and its neighbours, whose names slide in during a swipe. */
  days: readonly DayOnPage[]
  page: number
  position: SharedValue<number>
  todayKey: string
  onStep(step: 1 | -1): void
}

export function DayTop({ days, page, position, todayKey, onStep }: Props) {
  return (
    <View style={[styles.row, { marginTop: useTopPadding() }]}>
      <HeaderControl
        glyph={CaretLeftIcon}
        label="Back"
        onPress={() => leaveScreen('/calendar')}
        testID="day-back"
      />
      <DayName days={days} page={page} position={position} todayKey={todayKey} onStep={onStep} />
      <View style={styles.end}>
        <DaySteps onStep={onStep} />
        <HeaderControl glyph={SearchIcon} label="Search" onPress={openSearch} testID="day-search" />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    ...screenColumn,
    flexDirection: 'row',
    // The buttons on the right move below the day's name if there isn't enough room.
    flexWrap: 'wrap',
    justifyContent: 'flex-end',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s2,
  },
  end: { flexDirection: 'row', alignItems: 'center', gap: 10 },
})
