import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { ProgressBar } from '@fendles/design/lists/ProgressBar'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type SharedValue, useAnimatedReaction } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

/** A separate component, so that scrolling redraws only this bar. */
export function ReadingProgressBar({ fraction }: { fraction: SharedValue<number> }) {
  const { pinnedTop } = useFrameInsets()
  const [percent, setPercent] = useState(0)
  useAnimatedReaction(
    () => Math.round(100 * fraction.get()),
    (newPercent) => scheduleOnRN(setPercent, newPercent),
  )
  return (
    <View style={[styles.bar, { top: pinnedTop }]}>
      <ProgressBar fraction={percent / 100} />
    </View>
  )
}

const styles = StyleSheet.create({
  // The header's background fades out just below the bar, and would cover it without `zIndex`.
  bar: { position: 'absolute', left: 0, right: 0, zIndex: 1, pointerEvents: 'none' },
})
