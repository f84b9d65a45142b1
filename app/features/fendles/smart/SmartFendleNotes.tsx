import { NoteListPage } from '@fendles/app/parts/notes/list/NoteListPage'
import { noteMeta } from '@fendles/app/parts/notes/list/noteMeta'
import { notesTable } from '@fendles/app/parts/notes/list/notesTable'
import { useNoteList } from '@fendles/app/parts/notes/list/useNoteList'
import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import { EmptyState } from '@fendles/design'
import { SlidersIcon } from '@fendles/design/glyphs/icons'
import { SMART_FENDLES } from './openSmartFendle'
import { SmartFendleControls } from './SmartFendleControls'
import type { SmartFendle } from './smartFendleReads'

type Props = { fendle: SmartFendle; filters: SmartFendleFilters }

export function SmartFendleNotes({ fendle, filters }: Props) {
  const notes = useNoteList({ kind: 'smart', filters }, matchesTable)
  const { sort } = notes.list.view
  return (
    <NoteListPage
      title={fendle.name}
      back={SMART_FENDLES}
      controls={<SmartFendleControls fendle={fendle} />}
      notes={notes}
      metaOf={(note, context) => noteMeta(note, sort.by, context)}
      nothing={<EmptyState glyph={SlidersIcon} headline="No matching notes" />}
      testID="smart-fendle"
    />
  )
}

const matchesTable = { ...notesTable, name: 'smart-fendle' }
