import { ProgressRule } from '@fendles/design/lists/ProgressRule'
import { StyleSheet, View } from 'react-native'
import { useFrameInsets } from '../../../../base/frame/chrome/useFrameInsets'

/** Under the bar of an article's page: how far one has read. */
export function ReadingRule({ fraction }: { fraction: number }) {
  const { pinnedTop } = useFrameInsets()
  return (
    <View style={[styles.rule, { top: pinnedTop }]}>
      <ProgressRule fraction={fraction} testID="reading-progress" />
    </View>
  )
}

const styles = StyleSheet.create({
  // The bar fades out over what is scrolled under it.
  rule: { position: 'absolute', left: 0, right: 0, zIndex: 1, pointerEvents: 'none' },
})
