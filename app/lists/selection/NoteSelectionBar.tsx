import { fendlesOfAllRead } from '@fendles/client/reads/fendlesOfAll'
import { numberWords } from '@fendles/core/wording/count'
import { decision } from '@fendles/core/wording/decision'
import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { useFendleTree } from '../../fendles/fendleReads'
import { FendlePickerSheet } from '../../fendles/picker/FendlePickerSheet'
import { askDecision } from '../../frame/askDecision'
import { useClient } from '../../library/useClient'
import { useRead } from '../../library/useRead'
import { archiving, deleting, filing, moving, takingOff } from './noteChanges'
import { SelectionVerbBar } from './SelectionVerbBar'
import type { SelectionVerb } from './SelectionVerbButton'
import { useBulkChange } from './useBulkChange'

export type NoteSelectionProps = {
  /** The list shows notes that were put away. */
  areArchived?: boolean
  /** The one whose page the list is on. */
  fendle?: { id: string; name: string }
}

type Props = NoteSelectionProps & { selection: Selection }

/** What can be done to the notes that are picked. */
export function NoteSelectionBar({ selection, areArchived = false, fendle }: Props) {
  const client = useClient()
  const { data: tree } = useFendleTree()
  const { change, progress } = useBulkChange({ idsOf: noteOf, onChanged: selection.release })
  const [sheet, setSheet] = useState<'add' | 'move' | null>(null)
  const { selectedIds: noteIds } = selection
  const { data: shared } = useRead(sheet === 'add' ? fendlesOfAllRead(noteIds) : null)
  const sharedIds = shared.map(({ fendleId }) => fendleId)

  const close = () => setSheet(null)
  const named = (id: string) => ({ id, name: tree.byId.get(id)?.name ?? 'a fendle' })

  // The sheet would vanish with the bar, which goes with the last picked note.
  function file(chosen: readonly string[]): void {
    close()
    const added = chosen.filter((id) => !sharedIds.includes(id)).map(named)
    const removed = sharedIds.filter((id) => !chosen.includes(id)).map(named)
    if (added.length + removed.length === 0) return
    afterSheetDismissed(() => void change(noteIds, filing(client, { added, removed })))
  }
  function moveTo(id: string): void {
    close()
    if (!fendle) return
    const move = moving(client, { from: fendle.id, to: named(id) })
    afterSheetDismissed(() => void change(noteIds, move))
  }

  const verbs: SelectionVerb[] = [
    { label: 'Add to fendle', onPress: () => setSheet('add') },
    ...(fendle
      ? [
          { label: 'Move', onPress: () => setSheet('move') },
          {
            label: 'Remove from this fendle',
            onPress: () => void change(noteIds, takingOff(client, fendle)),
          },
        ]
      : []),
    {
      label: areArchived ? 'Unarchive notes' : 'Archive notes',
      onPress: () => void change(noteIds, archiving(client, !areArchived)),
    },
    {
      label: 'Delete notes',
      destructive: true,
      onPress: () =>
        askDecision(deleteQuestion(noteIds.length), () => void change(noteIds, deleting(client))),
    },
  ]
  return (
    <>
      <SelectionVerbBar selection={selection} verbs={verbs} progress={progress} />
      <FendlePickerSheet
        visible={sheet === 'add'}
        noteId={null}
        currentIds={sharedIds}
        mode={{ kind: 'choose', onDone: file }}
        onClose={close}
      />
      <FendlePickerSheet
        visible={sheet === 'move'}
        noteId={null}
        currentIds={fendle ? [fendle.id] : []}
        mode={{ kind: 'move', onMove: moveTo }}
        onClose={close}
      />
    </>
  )
}

const noteOf = ({ noteId }: { noteId: string }) => [noteId]

function deleteQuestion(noteCount: number) {
  const all = numberWords(noteCount)
  const undo = 'You can undo this from the toast for a few seconds.'
  return decision({
    question: `Delete ${noteCount === 1 ? '1 note' : `${all} notes`}?`,
    body: noteCount === 1 ? undo : `All ${all} will be removed from your library. ${undo}`,
    confirm: 'Delete',
    destructive: true,
  })
}
