import { openUnfiledNotes } from '@fendles/app/base/frame/navigation/openNoteList'
import { SettingsLinkRow } from '@fendles/app/parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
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
