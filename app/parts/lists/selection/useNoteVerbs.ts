import type { FendleScope } from '@fendles/client/reads/fendlePage'
import { fendlesOfAllRead } from '@fendles/client/reads/fendlesOfAll'
import { packedRead, unpackRows } from '@fendles/client/reads/packedRead'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { numberWording } from '@fendles/core/wording/count'
import { decision } from '@fendles/core/wording/decision'
import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { afterSheetDismissed } from '@fendles/design/sheets/afterSheetDismissed'
import { useState } from 'react'
import { askDecision } from '../../../base/frame/askDecision'
import { useClient } from '../../../base/library/useClient'
import { useRead } from '../../../base/library/useRead'
import { fendleNamer, useFendle } from '../../fendles/fendleReads'
import type { Filing } from './FilingSheets'
import { archiving, deleting, filing, moving, takingOff } from './noteChanges'
import type { SelectionVerb } from './SelectionVerbButton'
import type { SelectableNote } from './selectableRow'
import { useBulkChange } from './useBulkChange'

export type NotesAround = {
  /** All notes of the list were put away. */
  areArchived?: boolean
  /** What the list shows of the fendle whose page it is on. */
  of?: FendleScope
}

type Picked = NotesAround & { selection: Selection; notes: readonly SelectableNote[] }

/** What can be done to the notes that are picked. */
export function useNoteVerbs({ selection, notes, areArchived = false, of }: Picked) {
  const noteIds = idsOf(notes)
  const client = useClient()
  const { data: fendle } = useFendle(of?.fendleId ?? null)
  const { change, progress } = useBulkChange({ idsOf: noteOf, onChanged: selection.release })
  const [sheet, setSheet] = useState<Filing['sheet']>(null)
  const sharedRead = packedRead(fendlesOfAllRead(noteIds), ['fendleId'])
  const { data: shared, isError } = useRead(sheet === 'add' ? sharedRead : null)
  const sharedIds = unpackRows(shared).map(({ fendleId }) => fendleId)
  // A tick that came after the sheet would turn a quick tap into its opposite. Packed, even no
  // fendles are a row, and that tells them from those not read yet.
  const isWaiting = sheet === 'add' && shared.length === 0 && !isError

  const close = () => setSheet(null)

  // The sheet would vanish with the bar, which goes with the last picked note.
  function file(chosen: readonly FendleId[]): void {
    close()
    const added = chosen.filter((id) => !sharedIds.includes(id))
    const removed = sharedIds.filter((id) => !chosen.includes(id))
    if (added.length + removed.length === 0) return
    afterSheetDismissed(async () => {
      const named = await fendleNamer(client.db)
      const fendles = { added: added.map(named), removed: removed.map(named) }
      await change(noteIds, filing(client, fendles))
    })
  }
  function moveTo(id: FendleId): void {
    close()
    if (!of) return
    afterSheetDismissed(async () => {
      const named = await fendleNamer(client.db)
      await change(noteIds, moving(client, { from: of, to: named(id) }))
    })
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
    { label: 'Add to fendle', onPress: () => setSheet('add') },
    ...(of
      ? [
          { label: 'Move', onPress: () => setSheet('move') },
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
      onPress: () =>
        askDecision(deleteQuestion(noteIds.length), () => void change(noteIds, deleting(client))),
    },
  ]
  const filingSheets: Filing = {
    sheet: isWaiting ? null : sheet,
    sharedIds,
    fendleId: of?.fendleId ?? null,
    onFile: file,
    onMove: moveTo,
    onClose: close,
  }
  return { verbs, progress, filing: filingSheets }
}

const idsOf = (notes: readonly SelectableNote[]) => notes.map(({ id }) => id)
const noteOf = ({ noteId }: { noteId: NoteId }) => [noteId]

function deleteQuestion(noteCount: number) {
  const all = numberWording(noteCount)
  const undo = 'You can undo this from the toast for a few seconds.'
  return decision({
    question: `Delete ${noteCount === 1 ? '1 note' : `${all} notes`}?`,
    body: noteCount === 1 ? undo : `All ${all} will be removed from your library. ${undo}`,
    confirm: 'Delete',
    destructive: true,
  })
}
