import { openUnfiledNotes } from '@fendles/app/base/frame/navigation/openNoteList'
import { count } from '@fendles/core/wording/count'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { NamedRow } from '@fendles/design/rows/NamedRow'
import { useUnfiledCount } from './useUnfiledCount'

/** Where fendles show, the notes that are on none of them would be missed. */
export function UnfiledDoor() {
  const notes = useUnfiledCount()
  if (notes === 0) return null
  return (
    <NamedRow
      glyph={NotesKindIcon}
      name="Unfiled"
      about={count(notes, 'note')}
      onPress={openUnfiledNotes}
      last
    />
  )
}
