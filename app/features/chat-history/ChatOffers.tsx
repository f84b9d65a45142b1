import type { NewQuestion } from '@fendles/client/chat/createConversations'
import { chatThreadsState } from '@fendles/core/chat/threadGroups'
import { AppText } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useMoment } from '../../base/dates/useMoment'
import { openConversation } from '../../base/frame/navigation/openConversation'
import { useChatThreads } from '../../parts/chat/conversations/useChatThreads'
import { useStarterPrompts } from '../../parts/chat/conversations/useStarterPrompts'
import { conversationToContinue, suggestionPanes } from './newChatOffers'

type Props = { onAsk(question: NewQuestion): void }

/** Offers to continue a recent conversation, and suggests questions that the library can answer. */
export function ChatOffers({ onAsk }: Props) {
  const { tertiary, secondary } = useTheme().color
  const { now } = useMoment()
  const current = conversationToContinue(chatThreadsState(useChatThreads()), now)
  const panes = suggestionPanes(useStarterPrompts())
  return (
    <>
      {current && (
        <Offers label="Continue" testID="chat-continue">
          <Card label={current.title} onPress={() => openConversation(current.id)}>
            <View style={styles.row}>
              <AppText type="name" numberOfLines={1} style={styles.title}>
                {current.title}
              </AppText>
              <CaretRightIcon color={tertiary} size={icon.caret} />
            </View>
          </Card>
        </Offers>
      )}
      {panes.length > 0 && (
        <Offers label="From your library" testID="chat-suggestions">
          {panes.map(({ key, prompt, reason }) => (
            <Card
              key={key}
              label={`${prompt} ${reason}`}
              onPress={() => onAsk({ content: prompt })}
              extra={styles.pane}
            >
              <AppText type="name">{prompt}</AppText>
              <AppText type="footnote" color={secondary}>
                {reason}
              </AppText>
            </Card>
          ))}
        </Offers>
      )}
    </>
  )
}

type OffersProps = { label: string; testID: string; children: ReactNode }

function Offers({ label, testID, children }: OffersProps) {
  return (
    <View testID={testID} style={styles.offers}>
      <View style={styles.label}>
        <SectionLabel label={label} />
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  offers: { gap: space.s2 },
  label: { marginHorizontal: -layout.gutter },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  title: { flex: 1 },
  pane: { gap: 2 },
})
