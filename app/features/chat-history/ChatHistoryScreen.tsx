import { chatHistoryState, type ThreadRow } from '@fendles/core/chat/threadGroups'
import { HeaderControl } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { Ground } from '@fendles/design/Ground'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { layout, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useNow } from '../../base/dates/useNow'
import { FrameList } from '../../base/frame/chrome/FrameList'
import { openNewChat } from '../../base/frame/navigation/openNewChat'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { useChatThreads } from '../../parts/chat/conversations/useChatThreads'
import { ChatHistoryStatus } from './ChatHistoryStatus'
import { ConversationRow } from './ConversationRow'
import { StrandedQuestions } from './StrandedQuestions'

type Item = { id: string; label: string } | ThreadRow

export function ChatHistoryScreen() {
  const [query, setQuery] = useState('')
  const read = useChatThreads()
  const zone = useActiveTimezone()
  const now = new Date(useNow([], { midnightIn: zone }))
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

const styles = StyleSheet.create({
  page: { flex: 1 },
  search: { flex: 1 },
  row: { marginHorizontal: -layout.gutter },
  nextLabel: { marginTop: space.s3 },
})
