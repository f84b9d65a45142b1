import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { AppTextInput } from '@fendles/design/type/AppTextInput'
import { families } from '@fendles/design/type/typography'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'

const leave = () => leaveScreen('/')

export function ShareSheetPage() {
  const { wellDeep, tertiary } = useTheme().color
  return (
    <View style={[styles.page, { backgroundColor: wellDeep }]}>
      <View style={styles.otherApp}>
        <AppText role="heading" aria-level={1} style={[styles.title, { color: tertiary }]}>
          Lemon pasta for a slow Sunday
        </AppText>
        <AppText type="body" color={tertiary}>
          Instagram
        </AppText>
      </View>
      <ShareSheet />
    </View>
  )
}

/**
 * iPhones draw the real sheet natively (`share-extension/SaveShareController.swift`). This copy, with the same texts
 * and sizes, shows the design without a phone.
 */
function ShareSheet() {
  const { mode, color } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const [line, setLine] = useState('')
  const system = mode === 'dark' ? IOS_COLOURS.dark : IOS_COLOURS.light
  return (
    <View
      testID="share-sheet"
      style={[styles.sheet, { backgroundColor: system.ground, paddingBottom: bottom + 24 }]}
    >
      <AppText style={[styles.heading, { color: color.ink }]}>Saved to Fendles</AppText>
      <AppTextInput
        value={line}
        onChangeText={setLine}
        placeholder="Add a line"
        placeholderTextColor={color.tertiary}
        aria-label="Add a line"
        returnKeyType="done"
        onSubmitEditing={leave}
        style={[styles.line, { color: color.ink, borderColor: system.border }]}
      />
      <View style={styles.buttons}>
        {['Undo', 'Open', 'Done'].map((label) => (
          <PlainPressable key={label} target="chip" onPress={leave}>
            <AppText style={[styles.button, { color: system.tint }]}>{label}</AppText>
          </PlainPressable>
        ))}
      </View>
    </View>
  )
}

const IOS_COLOURS = {
  light: { ground: '#FFFFFF', border: '#CCCCCC', tint: '#007AFF' },
  dark: { ground: '#1C1C1E', border: '#48484A', tint: '#0A84FF' },
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'space-between' },
  otherApp: { paddingTop: 80, paddingHorizontal: 22, gap: 12, opacity: 0.5 },
  title: { fontFamily: families.chivoMedium, fontSize: 23, lineHeight: 30 },
  sheet: {
    gap: 16,
    paddingTop: 24,
    paddingHorizontal: 16,
    borderTopLeftRadius: 10,
    borderTopRightRadius: 10,
  },
  heading: { fontSize: 17, fontWeight: '600' },
  line: { padding: 7, borderWidth: 1, borderRadius: 5, fontSize: 17 },
  buttons: { flexDirection: 'row', justifyContent: 'space-between' },
  button: { fontSize: 17 },
})
