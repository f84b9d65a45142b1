import { useClient } from '@fendles/app/base/library/useClient'
import { ListSelection } from '@fendles/design/selection/ListSelection'
import type { ReactNode } from 'react'
import { SelectionActions } from './SelectionActions'
import type { SelectableRow } from './selectableRow'
import type { NotesAround } from './useNoteVerbs'

type Props = NotesAround & {
  /** Its notes and tasks, in the order of the list. */
  rows: readonly SelectableRow[]
  /** What was searched for. */
  question?: string
  children: ReactNode
}

/** Lets the person pick notes and tasks of the list inside, and act on them together. */
export function SelectableList({ rows, question, children, ...about }: Props) {
  const { userId } = useClient()
  return (
    <ListSelection
      rows={rows}
      owner={userId}
      question={question}
      actions={(selection, picked) => (
        <SelectionActions selection={selection} rows={rows} picked={picked} {...about} />
      )}
    >
      {children}
    </ListSelection>
  )
}
