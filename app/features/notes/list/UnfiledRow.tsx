import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { openUnfiledNotes } from '../../../base/frame/navigation/openNoteList'
import { SettingsLinkRow } from '../../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../../parts/settings/rows/SettingsRowProps'
import { useNoteCount } from './useNoteCount'

export function UnfiledRow({ last }: SettingsRowProps) {
  return (
    <SettingsLinkRow
      glyph={NotesKindIcon}
      pigment="fern"
      title="Unfiled notes"
      trailing={useNoteCount('unfiled')}
      last={last}
      onPress={openUnfiledNotes}
    />
  )
}
