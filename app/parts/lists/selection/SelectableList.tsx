import { useClient } from '@fendles/app/base/library/useClient'
import { ListSelection } from '@fendles/design/selection/ListSelection'
import type { Selection } from '@fendles/design/selection/useSelectionMode'
import { type ReactNode, useEffect } from 'react'
import { ChooseFendlesSheet } from '../../fendles/picker/ChooseFendlesSheet'
import { MoveSheet } from './MoveSheet'
import { SelectionVerbBar } from './SelectionVerbBar'
import type { SelectableRow } from './selectableRow'
import { type NoteListProps, useNoteVerbs } from './useNoteVerbs'
import { useTaskVerbs } from './useTaskVerbs'
import { useThingVerbs } from './useThingVerbs'

type Props = NoteListProps & {
  /** In list order. */
  rows: readonly SelectableRow[]
  /** The current search query. */
  query?: string
  /** Reads the rest of a list that is read while scrolling, so that “Select all shown” selects everything. */
  readAll?(): void
  /** The end of the list hasn't been read yet. */
  hasMore?: boolean
  children: ReactNode
}

export function SelectableList({ rows, query, readAll, hasMore, children, ...about }: Props) {
  const { userId } = useClient()
  return (
    <ListSelection
      rows={rows}
      owner={userId}
      query={query}
      hasMore={hasMore}
      actions={(selection, picked) => (
        <SelectionActions
          selection={selection}
          rows={rows}
          picked={picked}
          readAll={readAll}
          {...about}
        />
      )}
    >
      {children}
    </ListSelection>
  )
}

type ActionsProps = NoteListProps & {
  selection: Selection
  rows: readonly SelectableRow[]
  picked: readonly SelectableRow[]
  readAll: Props['readAll']
}

/** Only rendered in selection mode. */
function SelectionActions({ selection, rows, picked, readAll, ...about }: ActionsProps) {
  useEffect(() => readAll?.(), [readAll])
  const tasks = picked.filter((row) => row.kind === 'task')
  const things = picked.filter((row) => row.kind === 'thing')
  const notes = picked.filter((row) => row.kind === undefined)
  const ofNotes = useNoteVerbs({ selection, notes, tasks, ...about })
  const ofTasks = useTaskVerbs({ selection, tasks })
  // A list never mixes recipes with other kinds of things.
  const areRecipes = rows.some((row) => row.kind === 'thing' && row.noun === 'recipe')
  const ofThings = useThingVerbs({ selection, things, areRecipes })
  // Before anything is selected, the bar shows the actions for the kind of all rows. If the kinds
  // differ, it shows the actions for notes.
  const [first] = rows
  const kindOfAll = rows.every(({ kind }) => kind === first?.kind) ? first?.kind : undefined
  const isShown = (kind: SelectableRow['kind'], some: readonly SelectableRow[]) =>
    picked.length > 0 ? some.length > 0 : kind === kindOfAll
  const verbs = [
    ...(isShown(undefined, notes) ? ofNotes.verbs : []),
    ...(isShown('task', tasks) ? ofTasks.verbs : []),
    ...(isShown('thing', things) ? ofThings.verbs : []),
  ]
  return (
    <>
      <SelectionVerbBar
        selection={selection}
        verbs={verbs}
        progress={ofNotes.progress ?? ofTasks.progress ?? ofThings.progress}
      />
      <ChooseFendlesSheet {...ofNotes.choice} />
      <MoveSheet {...ofNotes.move} />
      {/* Recipes are the only kind of thing that can be filed here. */}
      <ChooseFendlesSheet {...ofThings.choice} noteIds={null} countedKind="recipe" />
    </>
  )
}
