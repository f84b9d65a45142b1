import { conversationTimeWording } from '@fendles/core/chat/conversationTimeWording'
import { chatHistoryState, type ThreadRow } from '@fendles/core/chat/threadGroups'
import { HeaderControl } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { Ground } from '@fendles/design/Ground'
import { CapturePlusIcon, DeleteIcon } from '@fendles/design/glyphs/icons'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import { layout, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useMoment } from '../../base/dates/useMoment'
import { FrameList } from '../../base/frame/chrome/FrameList'
import { openNewChat } from '../../base/frame/navigation/openNewChat'
import { replacePage } from '../../base/frame/navigation/openPage'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { useClient } from '../../base/library/useClient'
import { deleteConversation } from '../../parts/chat/conversations/deleteConversation'
import { useChatThreads } from '../../parts/chat/conversations/useChatThreads'
import { RowWithActions } from '../../parts/lists/RowWithActions'
import { ChatHistoryStatus } from './ChatHistoryStatus'
import { StrandedQuestions } from './StrandedQuestions'

type Item = { id: string; label: string } | ThreadRow

export function ChatHistoryScreen() {
  const [query, setQuery] = useState('')
  const read = useChatThreads()
  const { now, zone } = useMoment()
  const state = chatHistoryState({ ...read, query, now, zone })
  const groups = state.kind === 'groups' ? state.groups : []
  const items = groups.flatMap(({ label, rows }): Item[] => [{ id: label, label }, ...rows])
  const hasSome = state.kind === 'groups' || state.kind === 'no-matches'
  return (
    <View style={styles.page}>
      <Ground />
      <ScreenFrame
        testID="chat-history"
        title="Chats"
        back="/"
        controls={<HeaderControl glyph={CapturePlusIcon} label="New chat" onPress={openNewChat} />}
        band={
          hasSome && (
            <View style={styles.search}>
              <SearchField
                value={query}
                onChangeText={setQuery}
                label="Search chats"
                testID="chat-history-search"
              />
            </View>
          )
        }
      >
        <FrameList<Item>
          data={items}
          keyExtractor={({ id }) => id}
          getItemType={(item) => ('label' in item ? 'label' : 'row')}
          extraData={now.getTime()}
          head={<StrandedQuestions threads={read.threads} />}
          foot={<ChatHistoryStatus state={state} onRetry={read.readAgain} />}
          // `styles.row` removes the list's margins, because rows have their own.
          renderRow={(item) => (
            <View style={styles.row}>
              {'label' in item ? (
                <View style={item.id !== items[0]?.id && styles.nextLabel}>
                  <SectionLabel label={item.label} />
                </View>
              ) : (
                <ConversationRow conversation={item} now={now} zone={zone} />
              )}
            </View>
          )}
        />
      </ScreenFrame>
    </View>
  )
}

type Props = { conversation: ThreadRow; now: Date; zone: string }

function ConversationRow({ conversation, now, zone }: Props) {
  const { id, title, timeAt } = conversation
  const client = useClient()
  const time = conversationTimeWording(timeAt, now, zone)
  const remove = {
    label: 'Delete',
    destructive: true,
    onPress: () => deleteConversation(client, id),
  }
  return (
    <RowWithActions
      id={id}
      actions={{
        label: title,
        atRight: { ...remove, actsAtOnce: true },
        menu: () => [[{ ...remove, glyph: DeleteIcon }]],
      }}
    >
      <DenseRow
        title={title}
        meta={time}
        accessibilityLabel={`${title}, ${time}`}
        // Replaces this page, so that going back from the conversation doesn't lead here again.
        onPress={() => replacePage({ pathname: '/chat/[threadId]', params: { threadId: id } })}
        testID={`conversation-${id}`}
      />
    </RowWithActions>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  search: { flex: 1 },
  row: { marginHorizontal: -layout.gutter },
  nextLabel: { marginTop: space.s3 },
})
