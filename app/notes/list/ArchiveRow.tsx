import { Row } from '@fendles/design'
import { ArchiveIcon } from '@fendles/design/glyphs/icons'
import { SettingsGlyph } from '../../settings/rows/SettingsGlyph'
import type { SettingsRowProps } from '../../settings/rows/SettingsRowProps'
import { openArchive } from './openNoteList'

export function ArchiveRow({ last }: SettingsRowProps) {
  return (
    <Row
      lead={<SettingsGlyph glyph={ArchiveIcon} pigment="ochre" />}
      title="Archive"
      chevron
      last={last}
      onPress={openArchive}
    />
  )
}
