import type { QueuedChatMessage } from '@fendles/core/chat/sendQueue'
import type { ChatThread } from '@fendles/core/wire/chat'
import { TextButton } from '@fendles/design/controls/TextButton'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { openConversation } from '../../base/frame/navigation/openConversation'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { useClient } from '../../base/library/useClient'
import { conversationsOf } from '../../parts/chat/conversations/sendQueuedQuestions'
import { useStartConversation } from '../../parts/chat/conversations/useStartConversation'
import { useWaitingQuestions } from '../../parts/chat/conversations/useWaitingQuestions'
import { QueuedMessage } from '../../parts/chat/turns/QueuedMessage'

type Props = { threads: readonly ChatThread[] | undefined }

/**
 * Unsent questions whose conversation isn't in `threads`, because it was deleted or none of its
 * questions was sent.
 */
export function StrandedQuestions({ threads }: Props) {
  const conversations = conversationsOf(useClient())
  const { start } = useStartConversation()
  const waiting = useWaitingQuestions()
  const stranded = threads
    ? waiting.filter(({ threadId }) => !threads.some(({ id }) => id === threadId))
    : []
  if (stranded.length === 0) return null

  const discard = (id: string) => succeedsOrShowsError(conversations.discard([id]))

  async function askInNewChat({
    id,
    content,
    referencedItemIds,
  }: QueuedChatMessage): Promise<void> {
    const threadId = await start({ content, referencedItemIds })
    if (threadId === null) return
    await discard(id)
    openConversation(threadId)
  }

  return (
    <View style={styles.questions} testID="stranded-questions">
      {stranded.map((message) => (
        <View key={message.id}>
          <QueuedMessage
            message={message}
            onSendAgain={() => void succeedsOrShowsError(conversations.sendAgain(message.id))}
            onDiscard={() => void discard(message.id)}
          />
          {message.failureReason === 'thread_gone' && (
            <View style={styles.newChat}>
              <TextButton
                label="Ask in a new chat"
                inset={false}
                onPress={() => void askInNewChat(message)}
              />
            </View>
          )}
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  questions: { gap: space.s4, paddingBottom: space.s4 },
  newChat: { flexDirection: 'row', justifyContent: 'flex-end', paddingTop: space.s2 },
})
