import { ownRead } from '@fendles/client/reads/sharing/people'
import { describePresence } from '@fendles/core/sharing/describePresence'
import { AppText, EmptyState, SheetShell } from '@fendles/design'
import { UserIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout } from '@fendles/design/tokens'
import { useSyncExternalStore } from 'react'
import { StyleSheet } from 'react-native'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import type { NamedShareTarget, PresenceNow } from './openSharing'
import { PersonLine } from './PersonLine'
import { SharingActions } from './SharingActions'
import { useTargetPeople } from './useTargetPeople'

type Props = NamedShareTarget & { presence?: PresenceNow; onClose(): void }

export function PeopleSheet({ target, name, presence = NOBODY, onClose }: Props) {
  const { secondary } = useTheme().color
  const { userId: me } = useClient()
  const { data: people, isFetched, isError, refetch } = useTargetPeople(target)
  const present = useSyncExternalStore(presence.subscribe, presence.get)
  const isOwn = useRead(ownRead(target.id)).data.length > 0
  const presenceWording = describePresence(present, { people, me })
  const typing = new Set<string | null>(
    present.flatMap(({ userId, isTyping }) => (isTyping ? [userId] : [])),
  )
  return (
    <SheetShell title={`Who sees “${name}”`} onClose={onClose} testID="people-sheet">
      {presenceWording && (
        <AppText
          type="footnote"
          aria-live="polite"
          color={secondary}
          style={styles.presence}
          testID="people-live-slot"
        >
          {presenceWording.spokenLabel}
        </AppText>
      )}
      {people.map((person, index) => (
        <PersonLine
          key={person.id}
          {...person}
          sub={person.accessSource}
          isTyping={typing.has(person.id) && !person.isMe}
          last={index === people.length - 1}
        />
      ))}
      {isError && <CouldNotRead glyph={UserIcon} object="who sees it" onRetry={refetch} />}
      {isFetched && people.length === 0 && (
        <EmptyState
          glyph={UserIcon}
          headline={isOwn ? 'Only you see it' : 'You no longer have access'}
        />
      )}
      <SharingActions target={target} name={name} onClose={onClose} />
    </SheetShell>
  )
}

const nobody: readonly never[] = []
const NOBODY: PresenceNow = { get: () => nobody, subscribe: () => () => {} }

const styles = StyleSheet.create({ presence: { marginHorizontal: layout.gutter } })
