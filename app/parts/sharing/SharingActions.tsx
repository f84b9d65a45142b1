import { ownRead } from '@fendles/client/reads/sharing/people'
import { type SharedFendle, sharedFendlesRead } from '@fendles/client/reads/sharing/sharedFendles'
import { whoseNoteOf, whoseNoteRead } from '@fendles/client/reads/sharing/whoseNote'
import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { fendleNameWording } from '@fendles/core/sharing/sharingWording'
import { AppText, Row } from '@fendles/design'
import { SheetSectionRule } from '@fendles/design/sheets/SheetSectionRule'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { askToLeaveFendle, askToLeaveNote, useLeavingStatus } from './leaving'
import { type NamedShareTarget, openShareWindow } from './openSharing'

type Props = NamedShareTarget & { onClose(): void }

export function SharingActions({ target, ...props }: Props) {
  const { userId } = useClient()
  if (userId === null) return null
  return target.kind === 'note' ? (
    <NoteActions {...props} noteId={target.id} me={userId} />
  ) : (
    <FendleActions {...props} fendleId={target.id} />
  )
}

type NoteProps = Omit<Props, 'target'> & { noteId: NoteId; me: AccountId }

function NoteActions({ noteId, me, name, onClose }: NoteProps) {
  const client = useClient()
  const { data: rows } = useRead(whoseNoteRead(noteId, me))
  // `isComplete` only matters for notes that aren't on this device, and those have no actions.
  const whose = whoseNoteOf(rows, { isComplete: false })
  if (whose.kind === 'mine')
    return <ManagePeopleRow target={{ kind: 'note', id: noteId }} name={name} />
  if (whose.kind !== 'shared') return null
  const [seenOn] = [...whose.ownFendles, ...whose.sharedFendles]
  const stillOnFendle = seenOn?.name ?? null
  const note = { id: noteId, title: name, owner: whose.ownerName, stillOnFendle }
  if (!whose.isSharedItself) return <SeenOn fendle={stillOnFendle} />
  return (
    <LeaveRow
      id={noteId}
      title="Leave note"
      onPress={() => askToLeaveNote(client, note, onClose)}
    />
  )
}

type FendleProps = Omit<Props, 'target'> & { fendleId: FendleId }

function FendleActions({ fendleId, name, onClose }: FendleProps) {
  const client = useClient()
  const { data: shared, isFetched } = useRead(sharedFendlesRead())
  const isOwn = useRead(ownRead(fendleId)).data.length > 0
  const entrance = entranceTo(fendleId, shared)
  if (entrance) {
    const fendle = { id: entrance.id, name: entrance.name, owner: entrance.ownerName }
    return (
      <LeaveRow
        id={entrance.id}
        title={`Leave ${fendleNameWording(entrance.name)}`}
        onPress={() => askToLeaveFendle(client, fendle, onClose)}
      />
    )
  }
  return (
    isFetched && isOwn && <ManagePeopleRow target={{ kind: 'fendle', id: fendleId }} name={name} />
  )
}

type Entrance = Pick<SharedFendle, 'id' | 'parentId' | 'name' | 'ownerName'>

/**
 * Finds the fendle that was shared with the person: this one or one above it. People can
 * leave only that fendle, not one nested in it.
 */
function entranceTo(id: FendleId, shared: readonly Entrance[]): Entrance | undefined {
  const rows = shared.filter((fendle) => fendle.id === id)
  const direct = rows.find(({ parentId }) => parentId === null)
  const [nested] = rows
  return direct ?? (nested?.parentId ? entranceTo(nested.parentId, shared) : undefined)
}

function ManagePeopleRow(shared: NamedShareTarget) {
  const { accent } = useTheme().color
  return (
    <>
      <SheetSectionRule />
      <Row
        title="Invite or change people"
        titleColor={accent}
        last
        onPress={() => openShareWindow(shared)}
      />
    </>
  )
}

type LeaveProps = { id: string; title: string; onPress(): unknown }

function LeaveRow({ id, title, onPress }: LeaveProps) {
  const { danger } = useTheme().color
  const status = useLeavingStatus(id)
  return (
    <>
      <SheetSectionRule />
      <Row title={title} titleColor={danger} trailing={status} last onPress={() => onPress()} />
    </>
  )
}

function SeenOn({ fendle }: { fendle: string | null }) {
  const { secondary } = useTheme().color
  if (fendle === null) return null
  return (
    <AppText type="footnote" color={secondary} style={styles.seenOn}>
      {`Everyone on ${fendle} can see it.`}
    </AppText>
  )
}

const styles = StyleSheet.create({
  seenOn: { marginHorizontal: layout.gutter, marginTop: layout.titleGap },
})
