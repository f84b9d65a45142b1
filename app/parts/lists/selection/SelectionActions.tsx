import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { FilingSheets } from './FilingSheets'
import { SelectionVerbBar } from './SelectionVerbBar'
import { isTask, type SelectableRow } from './selectableRow'
import { type NotesAround, useNoteVerbs } from './useNoteVerbs'
import { useTaskVerbs } from './useTaskVerbs'

type Props = NotesAround & {
  selection: Selection
  rows: readonly SelectableRow[]
  picked: readonly SelectableRow[]
}

/** What can be done to the notes that are picked, and what to the tasks. */
export function SelectionActions({ selection, rows, picked, ...about }: Props) {
  const tasks = picked.filter(isTask)
  const notes = picked.filter((row) => !isTask(row))
  const ofNotes = useNoteVerbs({ selection, notes, ...about })
  const ofTasks = useTaskVerbs({ selection, tasks })
  // Before anything is picked, the bar shows what there will be to do.
  const kinds = picked.length > 0 ? picked : rows
  const verbs = [
    ...(kinds.every(isTask) ? [] : ofNotes.verbs),
    ...(tasks.length > 0 || kinds.every(isTask) ? ofTasks.verbs : []),
  ]
  return (
    <>
      <SelectionVerbBar
        selection={selection}
        verbs={verbs}
        progress={ofNotes.progress ?? ofTasks.progress}
      />
      <FilingSheets {...ofNotes.filing} />
    </>
  )
}
