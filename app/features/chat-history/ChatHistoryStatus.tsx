import type { ChatHistoryState } from '@fendles/core/chat/threadGroups'
import { EmptyState } from '@fendles/design'
import { ChatIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { openNewChat } from '../../base/frame/navigation/openNewChat'
import { useOnline } from '../../base/platform/useOnline'

type Props = { state: ChatHistoryState; onRetry(): void }

export function ChatHistoryStatus({ state, onRetry }: Props) {
  const isOnline = useOnline()
  const takesLong = useReadWait(state.kind === 'loading')
  switch (state.kind) {
    case 'groups':
      return null
    case 'loading':
      return takesLong && <PageSkeleton rows={6} />
    case 'unavailable':
      return (
        <CouldNotRead
          glyph={ChatIcon}
          object="your chats"
          line={isOnline ? undefined : 'This list needs a connection.'}
          onRetry={onRetry}
        />
      )
    case 'empty':
      return (
        <EmptyState
          glyph={ChatIcon}
          headline="No chats yet"
          line="What you ask your library stays here."
          action={{ label: 'New chat', onPress: openNewChat }}
        />
      )
    case 'no-matches':
      return (
        <EmptyState
          announce
          glyph={SearchIcon}
          headline="No chats found"
          line={`"${state.query}"`}
        />
      )
  }
}
