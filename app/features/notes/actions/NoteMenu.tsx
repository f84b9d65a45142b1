import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { openAsk } from '@fendles/app/base/frame/navigation/openAsk'
import { openRecipeReadings } from '@fendles/app/base/frame/navigation/openRecipeReadings'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useChangeNoteFendles } from '@fendles/app/parts/notes/filing/useChangeNoteFendles'
import { openShareWindow } from '@fendles/app/parts/sharing/openSharing'
import { useSharingOn } from '@fendles/app/parts/sharing/useSharing'
import type { NotePageRow } from '@fendles/client/reads/notePage'
import { fendlesOfNoteRead } from '@fendles/client/reads/sharing/noteFendles'
import { noteReadingsOf, noteReadingsRead } from '@fendles/client/recipes/noteReadings'
import type { NoteId } from '@fendles/core/ids/recordId'
import { ownersFendleWording } from '@fendles/core/sharing/sharingWording'
import { type ComponentProps, useState } from 'react'
import { confirmDeleteRecordings } from '../recordings/confirmDeleteRecordings'
import { useNoteRecordings } from '../recordings/useNoteRecordings'
import { BacklinksSheet } from './BacklinksSheet'
import { pinNote, unarchiveNote } from './changeOpenNote'
import { confirmDeleteNote } from './confirmDeleteNote'
import { NoteDetailsSheet } from './NoteDetailsSheet'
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
