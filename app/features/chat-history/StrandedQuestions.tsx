import type { ChatThread } from '@fendles/core/wire/chat'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { succeedsOrTells } from '../../base/frame/succeedsOrTells'
import { useClient } from '../../base/library/useClient'
import { conversationsOf } from '../../parts/chat/conversations/keepConversations'
import { useWaitingQuestions } from '../../parts/chat/conversations/useWaitingQuestions'
import { QueuedMessage } from '../../parts/chat/turns/QueuedMessage'

type Props = { threads: readonly ChatThread[] | undefined }

/** Unsent questions whose conversation was deleted, or has nothing else: no other page shows them. */
export function StrandedQuestions({ threads }: Props) {
  const conversations = conversationsOf(useClient())
  const waiting = useWaitingQuestions()
  const stranded = threads
    ? waiting.filter(({ threadId }) => !threads.some(({ id }) => id === threadId))
    : []
  if (stranded.length === 0) return null
  return (
    <View style={styles.questions} testID="stranded-questions">
      {stranded.map((message) => (
        <QueuedMessage
          key={message.id}
          message={message}
          onSendAgain={() => void succeedsOrTells(conversations.sendAgain(message.id))}
          onDiscard={() => void succeedsOrTells(conversations.discard([message.id]))}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({ questions: { gap: space.s4, paddingBottom: space.s4 } })
