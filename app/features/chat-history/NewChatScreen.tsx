import { chatEyebrow, chatThreadsState } from '@fendles/core/chat/threadGroups'
import { HeaderControl } from '@fendles/design'
import { ListViewIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { openConversationList } from '../../base/frame/navigation/openConversationList'
import { openSearch } from '../../base/frame/navigation/openSearch'
import { ConversationPage } from '../../parts/chat/ConversationPage'
import { useChatThreads } from '../../parts/chat/conversations/useChatThreads'
import { ChatOffers } from './ChatOffers'

export function NewChatScreen() {
  const eyebrow = chatEyebrow(chatThreadsState(useChatThreads()))
  return (
    <ConversationPage
      threadId={null}
      Start={ChatOffers}
      header={{
        title: 'Ask',
        // A space keeps the line's height, so that the title doesn't move when the number of chats appears.
        eyebrow: eyebrow ?? ' ',
        back: '/',
        controls: (
          <>
            <HeaderControl
              glyph={SearchIcon}
              label="Search everything you’ve saved"
              onPress={() => openSearch()}
            />
            <HeaderControl
              glyph={ListViewIcon}
              label="Open your chat history"
              onPress={openConversationList}
            />
          </>
        ),
      }}
    />
  )
}
