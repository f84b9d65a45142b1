import { AppText } from '@fendles/design'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { screenColumn } from '../../../frame/chrome/screenColumn'
import { SendButton } from '../../quick-add/SendButton'
import type { SheetView } from '../composerViews'

type Props = SheetView & { chips: ReactNode }

/** What stands under the words of a docked sheet: its one line of news, chips, and the ways to end it. */
export function SheetDockContent({ line, canSend, onSend, onDiscard, chips }: Props) {
  const { color } = useTheme()
  return (
    <View style={screenColumn}>
      {line && <MessageLine kind="failure" text={line} announce />}
      {chips}
      <View style={styles.row}>
        {onDiscard && (
          <PlainPressable target="chip" onPress={onDiscard} testID="composer-discard">
            <AppText type="subhead" color={color.secondary}>
              Discard
            </AppText>
          </PlainPressable>
        )}
        <View style={styles.between} />
        <SendButton
          label="Save the note"
          disabled={!canSend}
          onPress={onSend}
          testID="composer-send"
        />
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
})
