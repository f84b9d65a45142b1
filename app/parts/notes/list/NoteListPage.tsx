import type { ListedNote, NoteRowText } from '@fendles/client/reads/noteLists'
import { ListSelectionMenu } from '@fendles/design/selection/ListSelectionMenu'
import type { Href } from 'expo-router'
import type { ReactElement, ReactNode } from 'react'
import { isHeading } from '../../lists/arrangeRows'
import { ListPage } from '../../lists/ListPage'
import type { ListSurroundings } from '../../lists/listTable'
import { SelectableList } from '../../lists/selection/SelectableList'
import { NoteRow } from '../NoteRow'
import { useNoteWays } from '../way/useNoteWays'
import { monthWording } from './noteMeta'
import type { NotesInList } from './useNoteList'

type Props = {
  title: string
  back: Href
  controls?: ReactNode
  notes: NotesInList
  /** What a row says beside the note's title. */
  metaOf(texts: NoteRowText, around: ListSurroundings): string
  head?: ReactElement
  /** Stands for a list without a single note. */
  nothing: ReactElement
  /** They were put away, and can be taken out again. */
  areArchived?: boolean
  testID: string
}

/** A page that lists notes. */
export function NoteListPage({ notes, metaOf, areArchived, controls, ...page }: Props) {
  const { list, words: texts, onFiltering } = notes
  const { around, view, table } = list
  const ways = useNoteWays()
  const sortField = table.fields.find(({ id }) => id === view.sort.by)
  const rows = list.items.filter((item): item is ListedNote => !isHeading(item))
  return (
    <SelectableList rows={rows} areArchived={areArchived}>
      <ListPage
        {...page}
        controls={
          <>
            {controls}
            <ListSelectionMenu />
          </>
        }
        list={list}
        onFiltering={onFiltering}
        scrollLabel={(note) => {
          if (sortField?.kind === 'name') return sortField.valueOf(note).charAt(0).toUpperCase()
          const time = sortField?.kind === 'time' && sortField.valueOf(note)
          return time ? monthWording(time, around.zone) : null
        }}
        renderRow={({ id }) => {
          const note = texts.get(id)
          const meta = note ? metaOf(note, around) : ''
          return (
            <NoteRow
              id={id}
              wording={note}
              fendleId={note?.fendleId}
              meta={meta}
              way={ways.get(id)}
            />
          )
        }}
      />
    </SelectableList>
  )
}
