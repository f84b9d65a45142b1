import { Row } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { SettingsGlyph } from '../../settings/rows/SettingsGlyph'
import type { SettingsRowProps } from '../../settings/rows/SettingsRowProps'
import { openUnfiledNotes } from './openNoteList'

export function UnfiledRow({ last }: SettingsRowProps) {
  return (
    <Row
      lead={<SettingsGlyph glyph={NotesKindIcon} pigment="fern" />}
      title="Unfiled notes"
      chevron
      last={last}
      onPress={openUnfiledNotes}
    />
  )
}
