import { FrameList } from '@fendles/app/base/frame/chrome/FrameList'
import { openNewNote } from '@fendles/app/base/frame/navigation/openNewNote'
import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { useStatus } from '@fendles/app/base/library/useClient'
import { useGrowingRead } from '@fendles/app/base/library/useGrowingRead'
import { useRead } from '@fendles/app/base/library/useRead'
import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { openPeople } from '@fendles/app/parts/sharing/openSharing'
import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import { sharedFendlesOf, sharedFendlesRead } from '@fendles/client/reads/sharing/sharedFendles'
import { notesOnOthersFendleRead } from '@fendles/client/reads/sharing/sharedNotes'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { arrivingWording } from '@fendles/core/sharing/arrivingWording'
import { AppText, EmptyState, HeaderControl } from '@fendles/design'
import { FendlesIcon, MoreIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { FendlePath } from '../page/FendlePath'
import { SubFendles } from '../page/SubFendles'
import { FendleSharingLine } from './FendleSharingLine'
import { NoteWithAuthorRow } from './NoteWithAuthorRow'
import { useMemberNoteActions } from './useMemberNoteActions'

export function SharedFendlePage({ fendle }: { fendle: AnyFendle }) {
  const { id, name, icon } = fendle
  const notes = useGrowingRead((limit) => notesOnOthersFendleRead(id, limit))
  const actionsOf = useMemberNoteActions()
  return (
    <ScreenFrame
      testID="shared-fendle-page"
      title={icon ? `${icon} ${name}` : name}
      eyebrow={<FendlePath fendleId={id} />}
      back="/fendles"
      controls={<SharedFendleMenu fendle={fendle} />}
    >
      <FrameList
        data={notes.data}
        keyExtractor={(note) => note.id}
        onEndReached={notes.readMore}
        head={<Head fendle={fendle} />}
        foot={notes.data.length === 0 ? <NoNotes fendle={fendle} read={notes} /> : undefined}
        renderRow={(note) => <NoteWithAuthorRow note={note} actions={actionsOf(note)} />}
      />
    </ScreenFrame>
  )
}

function Head({ fendle }: { fendle: AnyFendle }) {
  const { id, name } = fendle
  const { secondary } = useTheme().color
  const { data: tree } = useEveryFendle()
  const children = tree.childrenOf(id)
  const description = collapseWhitespace(fendle.description ?? '')
  const arriving = useArriving(fendle)
  return (
    <View style={styles.head}>
      <FendleSharingLine id={id} name={name} />
      {description !== '' && (
        <AppText type="callout" color={secondary}>
          {description}
        </AppText>
      )}
      {arriving && (
        <AppText type="footnote" color={secondary} role="status" testID="notes-arriving">
          {arriving}
        </AppText>
      )}
      {children.length > 0 && (
        <SubFendles fendles={children} pigment={fendlePigment(tree, id)} view="blocks" />
      )}
    </View>
  )
}

/** The download progress of the fendle's notes, as text. Null when complete. */
function useArriving({ id }: AnyFendle): string | null {
  const { firstLoadComplete: isSettled } = useStatus()
  const { data: fendles } = useRead(sharedFendlesRead(), (rows) =>
    sharedFendlesOf(rows, { isSettled }),
  )
  const shared = fendles.find((fendle) => fendle.id === id)
  return shared ? arrivingWording(shared.progress) : null
}

type NoNotesProps = {
  fendle: AnyFendle
  read: { isFetched: boolean; isError: boolean; refetch(): void }
}

function NoNotes({ fendle, read }: NoNotesProps) {
  const { id, name, role } = fendle
  const isArriving = useArriving(fendle) !== null
  const { data: tree } = useEveryFendle()
  if (read.isError) {
    return <CouldNotRead glyph={FendlesIcon} object="this fendle" onRetry={read.refetch} />
  }
  if (!read.isFetched || isArriving) return null
  const mayWrite = role === 'editor'
  return (
    <EmptyState
      glyph={FendlesIcon}
      headline={
        tree.childrenOf(id).length > 0
          ? `Nothing filed directly in ${name}`
          : 'Nothing on this fendle yet'
      }
      line={
        mayWrite
          ? 'Everyone on this fendle will see what you add.'
          : 'What others add here shows up on this page.'
      }
      action={
        mayWrite ? { label: 'New note', onPress: () => openNewNote({ fendleId: id }) } : undefined
      }
    />
  )
}

/** Has no "Leave" action, because the sheet that "People" opens has one. */
function SharedFendleMenu({ fendle: { id, name, role } }: { fendle: AnyFendle }) {
  const actions = [
    ...(role === 'editor' ? [{ label: 'New note', run: () => openNewNote({ fendleId: id }) }] : []),
    {
      label: 'People',
      run: () => openPeople({ target: { kind: 'fendle', id }, name }),
    },
  ]
  return (
    <HeaderControl
      glyph={MoreIcon}
      label="More fendle actions"
      onPress={() => showActionMenu(actions)}
      testID="fendle-menu"
    />
  )
}

const styles = StyleSheet.create({ head: { gap: space.s4, paddingBottom: space.s3 } })
