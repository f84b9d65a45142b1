import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'
import { LongRows } from '@fendles/design/lists/LongRows'
import { StyleSheet, View } from 'react-native'
import { TURN_GAP, TURN_INNER_GAP } from './chatLook'
import type { Conversation } from './conversations/useConversation'
import { exchangesOf } from './exchanges'
import { SuggestionChips } from './SuggestionChips'
import { QueuedMessage } from './turns/QueuedMessage'
import { TurnView } from './turns/TurnView'

type Props = {
  conversation: Conversation
  /** Called when a question is asked from within the rows, so that the page can scroll to the answer. */
  onAsk(): void
}

/** Newest first, because the text field is above the rows. */
export function ConversationRows({ conversation, onAsk }: Props) {
  const { messages, waiting, followUps, ask, sendAgain, discard, retryTurn } = conversation
  const typedText = joinQuestions(messages)
  const exchanges = exchangesOf(messages)
  return (
    <View style={styles.rows} testID="chat-rows">
      {waiting.toReversed().map((message) => (
        <QueuedMessage
          key={message.id}
          message={message}
          onSendAgain={() => sendAgain(message.id)}
          onDiscard={() => discard(message.id)}
        />
      ))}
      <LongRows
        rows={exchanges}
        renderRow={({ id, messages: ofExchange }) => (
          <View key={id} style={styles.exchange} testID="chat-exchange">
            {ofExchange.map((message) => (
              <TurnView
                key={message.id}
                message={message}
                typedText={typedText}
                onRetry={() => {
                  retryTurn(message.id)
                  onAsk()
                }}
              />
            ))}
            {id === exchanges[0]?.id && (
              <SuggestionChips
                suggestions={followUps}
                onPick={(prompt) => {
                  void ask({ content: prompt })
                  onAsk()
                }}
              />
            )}
          </View>
        )}
      />
    </View>
  )
}

function joinQuestions(messages: readonly ChatDisplayMessage[]): string {
  const questions = messages.filter(({ role }) => role === 'user')
  return questions.map(({ content }) => content).join('\n')
}

const styles = StyleSheet.create({
  rows: { gap: TURN_GAP },
  exchange: { gap: TURN_INNER_GAP },
})
