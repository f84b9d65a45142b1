import type { ListedNote, NoteRowText } from '@fendles/client/reads/notes/noteLists'
import { ListSelectionMenu } from '@fendles/design/selection/ListSelectionMenu'
import type { Href } from 'expo-router'
import type { ReactElement, ReactNode } from 'react'
import { isHeading } from '../../lists/arrangeRows'
import { ListPage } from '../../lists/ListPage'
import type { ListContext } from '../../lists/listTable'
import { SelectableList } from '../../lists/selection/SelectableList'
import { NoteRow } from '../NoteRow'
import { useProgressByNote } from '../progress/useProgressByNote'
import type { NotesInList } from './useNoteList'

type Props = {
  title: string
  back: Href
  controls?: ReactNode
  notes: NotesInList
  /** The text below the note's title. */
  metaOf(texts: NoteRowText, context: ListContext): string
  head?: ReactElement
  /** Shown if the list is empty. */
  nothing: ReactElement
  areArchived?: boolean
  testID: string
}

export function NoteListPage({ notes, metaOf, areArchived, controls, ...page }: Props) {
  const { list, texts, onFiltering } = notes
  const { context } = list
  const progressByNote = useProgressByNote()
  const rows = list.items.filter((item): item is ListedNote => !isHeading(item))
  return (
    <SelectableList rows={rows} areArchived={areArchived}>
      <ListPage
        {...page}
        controls={
          <>
            <ListSelectionMenu />
            {controls}
          </>
        }
        list={list}
        onFiltering={onFiltering}
        renderRow={({ id }) => {
          const note = texts.get(id)
          const meta = note ? metaOf(note, context) : ''
          return (
            <NoteRow
              id={id}
              note={note}
              fendleId={note?.fendleId}
              meta={meta}
              covers={note?.covers}
              progress={progressByNote.get(id)}
            />
          )
        }}
      />
    </SelectableList>
  )
}
