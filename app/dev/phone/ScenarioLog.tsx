import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useRef } from 'react'
import { Platform, ScrollView, type ScrollViewInstance, StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

export function ScenarioLog({ lines }: { lines: readonly string[] }) {
  const scroller = useRef<ScrollViewInstance>(null)
  const { sheet, hairline, secondary } = useTheme().color
  const { bottom } = useSafeAreaInsets()
  return (
    <ScrollView
      ref={scroller}
      testID="phone-log"
      style={[styles.log, { backgroundColor: sheet, borderColor: hairline }]}
      contentContainerStyle={[styles.lines, { paddingBottom: bottom + space.s2 }]}
      onContentSizeChange={() => scroller.current?.scrollToEnd({ animated: false })}
    >
      <AppText style={[styles.text, { color: secondary }]}>{lines.join('\n')}</AppText>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  log: {
    flexGrow: 0,
    flexShrink: 0,
    height: 260,
    maxHeight: '40%',
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  lines: { paddingHorizontal: layout.gutter, paddingTop: space.s2 },
  text: {
    fontFamily: Platform.select({ ios: 'Menlo', default: 'monospace' }),
    fontSize: 11,
    lineHeight: 16,
  },
})
