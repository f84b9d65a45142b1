import { openUnfiledNotes } from '@fendles/app/base/frame/navigation/openNoteList'
import { count } from '@fendles/core/wording/count'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { NamedRow } from '@fendles/design/rows/NamedRow'
import { useUnfiledCount } from './useUnfiledCount'

export function UnfiledDoor() {
  const noteCount = useUnfiledCount()
  if (noteCount === 0) return null
  return (
    <NamedRow
      glyph={NotesKindIcon}
      name="Unfiled"
      about={count(noteCount, 'note')}
      onPress={openUnfiledNotes}
      last
    />
  )
}
