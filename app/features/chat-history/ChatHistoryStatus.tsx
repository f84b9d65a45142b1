import type { ChatHistoryState } from '@fendles/core/chat/threadGroups'
import { EmptyState } from '@fendles/design'
import { ChatIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { openNewChat } from '../../base/frame/navigation/openNewChat'
import { useOnline } from '../../base/platform/useOnline'

type Props = { state: ChatHistoryState; onRetry(): void }

export function ChatHistoryStatus({ state, onRetry }: Props) {
  const isOnline = useOnline()
  const takesLong = useReadWait(state.kind === 'loading')
  const breath = useSkeletonBreath()
  switch (state.kind) {
    case 'groups':
      return null
    case 'loading':
      return (
        takesLong && (
          <View style={styles.toTheEdges}>
            <SkeletonRows breath={breath} rows={6} />
          </View>
        )
      )
    case 'unavailable':
      return (
        <CouldNotRead
          glyph={ChatIcon}
          object="your chats"
          line={isOnline ? undefined : 'They need a connection'}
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

const styles = StyleSheet.create({ toTheEdges: { marginHorizontal: -layout.gutter } })
