import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import type { PersonFace } from '@fendles/core/sharing/people'
import { fendleNameWording, firstNameOf, roleWording } from '@fendles/core/sharing/sharingWording'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { AppText, ListGroup, Row } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { FendlesIcon, NotesKindIcon, ShareIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { LongRows } from '@fendles/design/lists/LongRows'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { useClient } from '../../base/library/useClient'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { Face } from '../../parts/sharing/Face'
import { askToLeaveFendle, askToLeaveNote, useLeavingStatus } from '../../parts/sharing/leaving'
import { useSharedWithMe } from '../../parts/sharing/useSharedWithMe'
import { useSharedByMe } from './useSharedByMe'

export function SharingSettingsScreen() {
  return (
    <SettingsPage title="Sharing">
      <FrameScroll>
        <SharedByMe />
        <LeaveShared />
      </FrameScroll>
    </SettingsPage>
  )
}

function SharedByMe() {
  const { secondary } = useTheme().color
  const { shared, isFetched, isError, refetch } = useSharedByMe()
  if (isError && shared.length === 0)
    return <CouldNotRead glyph={ShareIcon} object="what you share" onRetry={refetch} />
  if (!isFetched) return null
  return (
    <View>
      <SectionLabel label="You share" allowWrap />
      {shared.length === 0 && (
        <AppText type="callout" color={secondary} style={styles.nothing}>
          Nothing yet. To share a note or fendle, open its menu and choose “Share…”.
        </AppText>
      )}
      {shared.length > 0 && (
        <ListGroup testID="shared-by-me">
          {shared.map(({ id, kind, name, fact, open }) => {
            const Glyph = kind === 'note' ? NotesKindIcon : FendlesIcon
            return (
              <Row
                key={id}
                lead={<Glyph color={secondary} size={icon.row} />}
                title={name}
                fact={fact}
                chevron
                last={id === shared.at(-1)?.id}
                onPress={open}
              />
            )
          })}
        </ListGroup>
      )}
    </View>
  )
}

type Shared = { id: string; face: PersonFace; name: string; role: string; leave(): unknown }

function LeaveShared() {
  const client = useClient()
  const { secondary } = useTheme().color
  const { fendles, notes, isFetched } = useSharedWithMe()
  const shares: Shared[] = [
    ...fendles.map(({ id, name, ownerId, ownerName: owner, role }) => ({
      id,
      face: { id: ownerId, name: owner },
      name: fendleNameWording(name, 'A fendle'),
      role,
      leave: () => askToLeaveFendle(client, { id, name, owner }),
    })),
    ...notes.map(({ ownerId, ownerName: owner, role, ...note }) => {
      const [id, title] = [note.id, displayTitleOf(note)]
      return {
        id,
        face: { id: ownerId, name: owner },
        name: title,
        role,
        leave: () => askToLeaveNote(client, { id, title, owner, stillOnFendle: null }),
      }
    }),
  ]
  if (!isFetched && shares.length === 0) return null
  return (
    <View>
      <SectionLabel label="Shared with you" allowWrap />
      {shares.length === 0 && (
        <AppText type="callout" color={secondary} style={styles.nothing}>
          Nothing yet.
        </AppText>
      )}
      {shares.length > 0 && (
        <ListGroup testID="shared-with-you">
          <LongRows
            rows={shares}
            renderRow={(share) => (
              <LeaveRow key={share.id} {...share} last={share === shares.at(-1)} />
            )}
          />
        </ListGroup>
      )}
    </View>
  )
}

function LeaveRow({ id, face, name, role, leave, last }: Shared & { last: boolean }) {
  const status = useLeavingStatus(id)
  return (
    <Row
      lead={<Face person={face} />}
      title={name}
      fact={firstNameOf(face.name) + SEPARATOR + roleWording(role)}
      trailingSlot={
        <ActionPill
          label={status ?? 'Leave'}
          accessibilityLabel={status ? undefined : `Leave ${name}`}
          busy={status !== undefined}
          onPress={() => leave()}
        />
      }
      last={last}
    />
  )
}

const styles = StyleSheet.create({
  nothing: { marginHorizontal: layout.gutter },
})
