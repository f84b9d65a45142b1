import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'
import type { ChatSuggestion } from '@fendles/core/chat/suggestions'
import { Chip } from '@fendles/design/chips/Chip'
import { LongRows } from '@fendles/design/lists/LongRows'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { TURN_GAP, TURN_INNER_GAP } from './chatLook'
import type { Conversation } from './conversations/useConversation'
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

/** Groups messages by question, newest first. */
function exchangesOf(messages: readonly ChatDisplayMessage[]) {
  const exchanges: { id: string; messages: ChatDisplayMessage[] }[] = []
  for (const message of messages) {
    const current = exchanges.at(-1)
    if (current && message.role === 'assistant') current.messages.push(message)
    else exchanges.push({ id: message.id, messages: [message] })
  }
  return exchanges.reverse()
}

type ChipsProps = { suggestions: readonly ChatSuggestion[]; onPick(prompt: string): void }

function SuggestionChips({ suggestions, onPick }: ChipsProps) {
  if (suggestions.length === 0) return null
  return (
    <View role="group" aria-label="Suggestions" style={styles.chips}>
      {suggestions.map(({ key, label, prompt }) => (
        <Chip key={key} label={label} onPress={() => onPick(prompt)} />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  rows: { gap: TURN_GAP },
  exchange: { gap: TURN_INNER_GAP },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 },
})
