import { Row } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { openUnfiledNotes } from '../../../base/frame/navigation/openNoteList'
import { SettingsGlyph } from '../../../parts/settings/rows/SettingsGlyph'
import type { SettingsRowProps } from '../../../parts/settings/rows/SettingsRowProps'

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
