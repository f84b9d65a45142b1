import { AppText } from '@fendles/design'
import { SendIcon } from '@fendles/design/glyphs/icons'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { screenColumn } from '../../../frame/chrome/screenColumn'
import type { SheetView } from '../composerViews'

/** What stands under the words of a docked sheet: its one line of news, and the ways to end it. */
export function SheetDockContent({ line, canSend, onSend, onDiscard }: SheetView) {
  const { color } = useTheme()
  return (
    <View style={screenColumn}>
      {line && <MessageLine kind="failure" text={line} announce />}
      <View style={styles.row}>
        {onDiscard && (
          <PlainPressable target="chip" onPress={onDiscard} testID="composer-discard">
            <AppText type="subhead" color={color.secondary}>
              Discard
            </AppText>
          </PlainPressable>
        )}
        <View style={styles.between} />
        <PlainPressable
          target="chip"
          haptic="send"
          aria-label="Save the note"
          testID="composer-send"
          disabled={!canSend}
          onPress={onSend}
        >
          <View style={[styles.send, { backgroundColor: color.accent }, !canSend && styles.idle]}>
            <SendIcon color={color.onAccent} size={18} />
          </View>
        </PlainPressable>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.s5,
    paddingVertical: space.s2,
  },
  between: { flex: 1 },
  send: {
    width: size.control,
    height: size.control,
    borderRadius: size.control / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  idle: { opacity: 0.4 },
})
