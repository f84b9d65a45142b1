import type { NotePageRow } from '@fendles/client/reads/notePage'
import { noteReadingsOf, noteReadingsRead } from '@fendles/client/recipes/noteReadings'
import type { NoteId } from '@fendles/core/ids/recordId'
import { type ComponentProps, useState } from 'react'
import { leaveScreen } from '../../../base/frame/navigation/leaveScreen'
import { openRecipeReadings } from '../../../base/frame/navigation/openRecipeReadings'
import { useClient } from '../../../base/library/useClient'
import { useRead } from '../../../base/library/useRead'
import { confirmDeleteRecordings } from '../recordings/confirmDeleteRecordings'
import { useNoteRecordings } from '../recordings/useNoteRecordings'
import { BacklinksSheet } from './BacklinksSheet'
import { pinNote, unarchiveNote } from './changeOpenNote'
import { confirmDeleteNote } from './confirmDeleteNote'
import { type NoteAction, NoteMoreSheet } from './NoteMoreSheet'
import { SubNoteSheet } from './SubNoteSheet'
import type { SavedNoteActions } from './useSavedNoteActions'

type Props = Omit<ComponentProps<typeof NoteMoreSheet>, 'actions'> & {
  noteId: NoteId
  note: NotePageRow | undefined
  saved: SavedNoteActions
}

/** The menu of an open note, with what its rows lead to. */
export function NoteMenu({ noteId, note, saved, ...sheet }: Props) {
  const client = useClient()
  const [areBacklinksOpen, setBacklinksOpen] = useState(false)
  const [isAddingSubNote, setAddingSubNote] = useState(false)
  const recordingIds = useNoteRecordings(noteId).data.map(({ id }) => id)
  const hasReadings = useRead(noteReadingsRead(noteId), noteReadingsOf).data.length > 0
  const isPinned = note?.pinnedAt != null
  const actions: (NoteAction | false | null)[] = [
    {
      label: isPinned ? 'Unpin' : 'Pin',
      onPress: () => pinNote(client, noteId, !isPinned),
    },
    note?.status === 'archived' && {
      label: 'Unarchive',
      onPress: () => unarchiveNote(client, noteId),
    },
    { label: 'New sub-note', onPress: () => setAddingSubNote(true) },
    { label: 'Notes that link here', onPress: () => setBacklinksOpen(true) },
    { label: 'Read as recipe', onPress: saved.readAsRecipe },
    hasReadings && {
      label: 'Review recipe readings',
      onPress: () => openRecipeReadings(noteId),
    },
    { label: 'Duplicate', onPress: saved.duplicate },
    saved.exportNote && { label: 'Export note', onPress: saved.exportNote },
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
    </>
  )
}
