import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { openAsk } from '@fendles/app/base/frame/navigation/openAsk'
import { openRecipeReadings } from '@fendles/app/base/frame/navigation/openRecipeReadings'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useChangeNoteFendles } from '@fendles/app/parts/notes/filing/useChangeNoteFendles'
import { noteDateLine } from '@fendles/app/parts/notes/noteDateLine'
import { openShareWindow } from '@fendles/app/parts/sharing/openSharing'
import { useSharingOn } from '@fendles/app/parts/sharing/useSharing'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { noteRowsRead } from '@fendles/client/reads/notes/noteLists'
import type { NotePageRow } from '@fendles/client/reads/notes/notePage'
import { fendlesOfNoteRead } from '@fendles/client/reads/sharing/noteFendles'
import { noteReadingsOf, noteReadingsRead } from '@fendles/client/recipes/noteReadings'
import { setNotePinned } from '@fendles/client/writes/notes/setNotePinned'
import { setNotesArchived } from '@fendles/client/writes/notes/setNotesStatus'
import type { NoteId } from '@fendles/core/ids/recordId'
import { ownersFendleWording } from '@fendles/core/sharing/sharingWording'
import { failure } from '@fendles/core/wording/failure'
import { Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { type ComponentProps, useState } from 'react'
import { confirmDeleteRecordings } from '../recordings/confirmDeleteRecordings'
import { useNoteRecordings } from '../recordings/useNoteRecordings'
import { BacklinksSheet } from './BacklinksSheet'
import { confirmDeleteNote } from './confirmDeleteNote'
import { type NoteAction, NoteMoreSheet } from './NoteMoreSheet'
import { SubNoteSheet } from './SubNoteSheet'
import type { SavedNoteActions } from './useSavedNoteActions'

type Props = Omit<ComponentProps<typeof NoteMoreSheet>, 'actions'> & {
  noteId: NoteId
  note: NotePageRow | undefined
  /** Returns the title as currently shown. */
  getTitle(): string
  saved: SavedNoteActions
}

export function NoteMenu({ noteId, note, getTitle, saved, ...sheet }: Props) {
  const client = useClient()
  const [areBacklinksOpen, setBacklinksOpen] = useState(false)
  const [isAddingSubNote, setAddingSubNote] = useState(false)
  const [isShowingDetails, setShowingDetails] = useState(false)
  const recordingIds = useNoteRecordings(noteId).data.map(({ id }) => id)
  const hasReadings = useRead(noteReadingsRead(noteId), noteReadingsOf).data.length > 0
  const isPinned = note?.pinnedAt != null
  const isSharingOn = useSharingOn()
  const { data: fendles } = useRead(fendlesOfNoteRead(noteId))
  const fendleIds = fendles.map(({ id }) => id)
  const changeFendles = useChangeNoteFendles(noteId, fendleIds)
  const othersFendles = fendles.filter(({ ownerId }) => ownerId !== null)
  const actions: (NoteAction | false | null)[] = [
    {
      label: isPinned ? 'Unpin' : 'Pin',
      onPress: () => pinNote(client, noteId, !isPinned),
    },
    { label: 'Ask about this note', onPress: () => openAsk({ noteId }) },
    note?.status === 'archived' && {
      label: 'Unarchive',
      onPress: () => unarchiveNote(client, noteId),
    },
    isSharingOn && {
      label: 'Share…',
      onPress: () => openShareWindow({ target: { kind: 'note', id: noteId }, name: getTitle() }),
    },
    ...othersFendles.map(({ id, name, ownerName }) => ({
      label: `Remove from ${name}`,
      fact: ownersFendleWording(ownerName),
      onPress: () => void changeFendles(fendleIds.filter((other) => other !== id)),
    })),
    { label: 'New sub-note', onPress: () => setAddingSubNote(true) },
    { label: 'Notes that link here', onPress: () => setBacklinksOpen(true) },
    { label: 'Read as recipe', onPress: saved.readAsRecipe },
    hasReadings && {
      label: 'Review recipe readings',
      onPress: () => openRecipeReadings(noteId),
    },
    { label: 'Duplicate', onPress: saved.duplicate },
    { label: 'Export note', onPress: saved.exportNote },
    { label: 'Show details', onPress: () => setShowingDetails(true) },
    saved.print && { label: 'Print', onPress: saved.print },
    recordingIds.length > 0 && {
      label: recordingIds.length > 1 ? 'Delete recordings' : 'Delete recording',
      isDestructive: true,
      onPress: () => confirmDeleteRecordings(client, noteId, recordingIds),
    },
    {
      label: 'Delete note',
      isDestructive: true,
      onPress: () => confirmDeleteNote(client, noteId, () => leaveScreen('/')),
    },
  ]
  return (
    <>
      <NoteMoreSheet {...sheet} actions={actions.filter((action) => !!action)} />
      <BacklinksSheet
        noteId={noteId}
        visible={areBacklinksOpen}
        onClose={() => setBacklinksOpen(false)}
      />
      <SubNoteSheet
        noteId={noteId}
        visible={isAddingSubNote}
        onClose={() => setAddingSubNote(false)}
      />
      <NoteDetailsSheet
        noteId={noteId}
        visible={isShowingDetails}
        onClose={() => setShowingDetails(false)}
      />
    </>
  )
}

type DetailsProps = { noteId: NoteId; visible: boolean; onClose(): void }

function NoteDetailsSheet({ noteId, visible, onClose }: DetailsProps) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title="Details" onClose={onClose} testID="note-details">
        <Details noteId={noteId} />
      </SheetShell>
    </AppSheet>
  )
}

function Details({ noteId }: { noteId: NoteId }) {
  const zone = useActiveTimezone()
  const [note] = useRead(noteRowsRead([noteId])).data
  if (!note) return null
  return (
    <>
      <Row title="Written" fact={noteDateLine(note.createdAt, zone) ?? ''} />
      <Row title="Last changed" fact={noteDateLine(note.editedAt, zone) ?? ''} last />
    </>
  )
}

function pinNote(client: LibraryClient, noteId: NoteId, isPinned: boolean) {
  return changeWithMessage({
    change: () => client.write(setNotePinned, { noteId, isPinned }),
    did: isPinned ? 'Pinned to Fendles' : 'Unpinned',
    failed: failure({ verb: 'change', object: 'the pin' }),
  })
}

function unarchiveNote(client: LibraryClient, noteId: NoteId) {
  return changeWithMessage({
    change: () => client.write(setNotesArchived, [noteId], false),
    did: 'Unarchived',
    failed: failure({ verb: 'unarchive', object: 'that note' }),
  })
}
