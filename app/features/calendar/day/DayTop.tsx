import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { useTopPadding } from '@fendles/app/base/frame/chrome/useTopPadding'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { openSearch } from '@fendles/app/base/frame/navigation/openSearch'
import { HeaderControl } from '@fendles/design'
import { CaretLeftIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { DayName, type DayNameProps } from './DayName'
import { DaySteps } from './DaySteps'

export function DayTop(props: DayNameProps) {
  return (
    <View style={[styles.row, { marginTop: useTopPadding() }]}>
      <HeaderControl
        glyph={CaretLeftIcon}
        label="Back"
        onPress={() => leaveScreen('/calendar')}
        testID="day-back"
      />
      <DayName {...props} />
      <View style={styles.end}>
        <DaySteps onStep={props.onStep} />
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
