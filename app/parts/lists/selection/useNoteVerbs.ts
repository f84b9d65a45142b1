import { askToConfirm } from '@fendles/app/base/frame/askDecision'
import { useClient } from '@fendles/app/base/library/useClient'
import type { FendleScope } from '@fendles/client/reads/fendles/fendlePage'
import { fendlesOfAnyNoteRead } from '@fendles/client/reads/fendles/fendlesOfAny'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { numberWording } from '@fendles/core/wording/count'
import { decision } from '@fendles/core/wording/decision'
import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { fendleNamer, useFendle } from '../../fendles/fendleReads'
import { readDeleteConsequence } from '../deleteConsequence'
import { hiddenWording } from './bulkWording'
import type { MoveSheetProps } from './MoveSheet'
import { archiving, deleting, filing, moving, takingOff } from './noteChanges'
import type { SelectionVerb } from './SelectionVerbButton'
import type { SelectableNote, SelectableTask } from './selectableRow'
import { useBulkChange } from './useBulkChange'
import { useFendleChoice } from './useFendleChoice'

export type NoteListProps = {
  areArchived?: boolean
  /** Only set on a fendle's page. */
  of?: FendleScope
}

type Picked = NoteListProps & {
  selection: Selection
  notes: readonly SelectableNote[]
  tasks: readonly SelectableTask[]
}

export function useNoteVerbs({ selection, notes, tasks, areArchived = false, of }: Picked) {
  const noteIds = idsOf(notes)
  const client = useClient()
  const { data: fendle } = useFendle(of?.fendleId ?? null)
  const { change, progress } = useBulkChange({ idsOf: noteIdsOf, onChanged: release })
  const { choose, choice } = useFendleChoice(fendlesOfAnyNoteRead(noteIds), (fendles) =>
    change(noteIds, filing(client, fendles)),
  )
  const [isMoving, setMoving] = useState(false)

  // Also deselects the notes' tasks, because they usually leave the list with their notes.
  // Otherwise "Delete tasks" would delete tasks that the list no longer shows.
  function release(changedIds: readonly string[]): void {
    const changed = new Set(changedIds)
    const tasksOfNotes = tasks.filter(({ noteId }) => changed.has(noteId))
    selection.release([...changedIds, ...tasksOfNotes.map(({ id }) => id)])
  }

  // Waits until the sheet has closed. The change clears the selection, which unmounts this sheet and would cut off its
  // closing animation.
  function moveTo(id: FendleId): void {
    setMoving(false)
    if (!of) return
    afterSheetDismissed(async () => {
      const named = await fendleNamer(client.db)
      await change(noteIds, moving(client, { from: of, to: named(id) }))
    })
  }

  async function askAndDelete(): Promise<void> {
    const about = [hiddenWording(selection), await readDeleteConsequence(client, noteIds)]
    const isConfirmed = await askToConfirm(deleteQuestion(noteIds.length, about))
    if (isConfirmed) await change(noteIds, deleting(client))
  }

  function archiveVerbs(): SelectionVerb[] {
    const isArchived = ({ status }: SelectableNote) => areArchived || status === 'archived'
    const [archived, others] = [notes.filter(isArchived), notes.filter((one) => !isArchived(one))]
    const archive = (some: readonly SelectableNote[], toArchive: boolean) => ({
      label: toArchive ? 'Archive notes' : 'Unarchive notes',
      onPress: () => void change(idsOf(some), archiving(client, toArchive)),
    })
    if (notes.length === 0) return [archive([], !areArchived)]
    return [
      ...(others.length > 0 ? [archive(others, true)] : []),
      ...(archived.length > 0 ? [archive(archived, false)] : []),
    ]
  }

  const verbs: SelectionVerb[] = [
    { label: 'Add to fendle', onPress: choose },
    ...(of
      ? [
          { label: 'Move', onPress: () => setMoving(true) },
          {
            label: 'Remove from this fendle',
            onPress: () => {
              const name = fendle?.name ?? 'this fendle'
              void change(noteIds, takingOff(client, { from: of, name }))
            },
          },
        ]
      : []),
    ...archiveVerbs(),
    {
      label: 'Delete notes',
      destructive: true,
      onPress: askAndDelete,
    },
  ]
  const move: MoveSheetProps = {
    visible: isMoving,
    from: of,
    noteIds,
    onMove: moveTo,
    onClose: () => setMoving(false),
  }
  return { verbs, progress, choice: { ...choice, noteIds }, move }
}

const idsOf = (notes: readonly SelectableNote[]) => notes.map(({ id }) => id)
const noteIdsOf = ({ noteId }: { noteId: NoteId }) => [noteId]

function deleteQuestion(noteCount: number, about: readonly (string | null | undefined)[]) {
  const body =
    'The selected notes move to Recently Deleted. Removing a note from a fendle is a separate action.'
  return decision({
    question: `Delete notes (${numberWording(noteCount)})?`,
    body: [...about, body].filter(Boolean).join(' '),
    confirm: 'Delete notes',
    destructive: true,
  })
}
