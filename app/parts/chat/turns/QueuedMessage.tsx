import { useOnline } from '@fendles/app/base/platform/useOnline'
import { queuedChatRowView } from '@fendles/core/chat/queuedWording'
import type { QueuedChatMessage } from '@fendles/core/chat/sendQueue'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { FadeInOnce } from '@fendles/design/motion/FadeInOnce'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { UserBubble } from './UserBubble'

type Props = { message: QueuedChatMessage; onSendAgain(): void; onDiscard(): void }

export function QueuedMessage({ message, onSendAgain, onDiscard }: Props) {
  const { secondary, danger } = useTheme().color
  const view = queuedChatRowView(message, { isOnline: useOnline() })
  const { content, referencedItemIds = [] } = message
  const isWaiting = view.tone === 'waiting'
  return (
    <View style={styles.message} testID="chat-queued">
      <UserBubble message={{ content, referencedItemIds, pending: isWaiting, attachment: null }} />
      {/* Delayed, because a question is usually sent within that time. */}
      <FadeInOnce durationMs={200} delayMs={isWaiting ? 600 : 0} style={styles.state}>
        <AppText type="footnote" color={isWaiting ? secondary : danger} style={styles.text}>
          {startWithCapital(view.statusLabel)}
        </AppText>
        {view.canRetry && <TextButton label="Send again" inset={false} onPress={onSendAgain} />}
        <TextButton label="Discard" inset={false} onPress={onDiscard} />
      </FadeInOnce>
    </View>
  )
}

const styles = StyleSheet.create({
  message: { gap: space.s2 },
  state: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: space.s4,
  },
  text: { flexShrink: 1, textAlign: 'right' },
})
