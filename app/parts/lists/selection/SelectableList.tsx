import { useClient } from '@fendles/app/base/library/useClient'
import { ListSelection } from '@fendles/design/selection/ListSelection'
import type { ReactNode } from 'react'
import { SelectionActions } from './SelectionActions'
import type { SelectableRow } from './selectableRow'
import type { NoteListProps } from './useNoteVerbs'

type Props = NoteListProps & {
  /** In list order. */
  rows: readonly SelectableRow[]
  /** The current search query. */
  query?: string
  children: ReactNode
}

export function SelectableList({ rows, query, children, ...about }: Props) {
  const { userId } = useClient()
  return (
    <ListSelection
      rows={rows}
      owner={userId}
      query={query}
      actions={(selection, picked) => (
        <SelectionActions selection={selection} rows={rows} picked={picked} {...about} />
      )}
    >
      {children}
    </ListSelection>
  )
}
