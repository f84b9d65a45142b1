import { untouchable } from '@fendles/design/motion/untouchable'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { View } from 'react-native'
import { useFrameInsets } from '../../base/frame/chrome/useFrameInsets'

/** Shown if the person swipes to a view that hasn't been drawn yet. */
export function CalendarPlaceholder() {
  const { top } = useFrameInsets()
  const breath = useSkeletonBreath()
  return (
    <View {...untouchable} style={{ paddingTop: top }}>
      <SkeletonRows
        breath={breath}
        rows={8}
        meta={false}
        accessibilityLabel="Loading the calendar"
        testID="calendar-reading"
      />
    </View>
  )
}
