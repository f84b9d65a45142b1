import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'
import type { ChatSuggestion } from '@fendles/core/chat/suggestions'
import { Chip } from '@fendles/design/chips/Chip'
import { LongRows } from '@fendles/design/lists/LongRows'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { AssistantResponse } from './answers/AssistantResponse'
import { TURN_INNER_GAP } from './chatLook'
import type { Conversation } from './conversations/useConversation'
import { QueuedMessage } from './turns/QueuedMessage'
import { UserBubble } from './turns/UserBubble'

type Props = {
  conversation: Conversation
  /** Called when a question is asked from within the rows, so that the page can scroll to the answer. */
  onAsk(): void
}

/** Newest first, because the text field is above the rows. */
export function ConversationRows({ conversation, onAsk }: Props) {
  const { messages, waiting, followUps, ask, sendAgain, discard, retryTurn } = conversation
  const typedText = joinQuestions(messages)
  const turns = turnsOf(messages)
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
        rows={turns}
        renderRow={({ id, messages: messagesOfTurn }) => (
          <View key={id} style={styles.turn} testID="chat-turn">
            {messagesOfTurn.map((message) =>
              message.role === 'user' ? (
                <UserBubble key={message.id} message={message} />
              ) : (
                <AssistantResponse
                  key={message.id}
                  message={message}
                  typedText={typedText}
                  onRetry={() => {
                    retryTurn(message.id)
                    onAsk()
                  }}
                />
              ),
            )}
            {id === turns[0]?.id && (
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
function turnsOf(messages: readonly ChatDisplayMessage[]) {
  const turns: { id: string; messages: ChatDisplayMessage[] }[] = []
  for (const message of messages) {
    const current = turns.at(-1)
    if (current && message.role === 'assistant') current.messages.push(message)
    else turns.push({ id: message.id, messages: [message] })
  }
  return turns.reverse()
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
  rows: { gap: space.s8 },
  turn: { gap: TURN_INNER_GAP },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 },
})
