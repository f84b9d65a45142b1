import { Row } from '@fendles/design'
import { ArchiveIcon } from '@fendles/design/glyphs/icons'
import { openArchive } from '../../../base/frame/navigation/openNoteList'
import { SettingsGlyph } from '../../../parts/settings/rows/SettingsGlyph'
import type { SettingsRowProps } from '../../../parts/settings/rows/SettingsRowProps'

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
