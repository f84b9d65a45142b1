import { ArchiveIcon } from '@fendles/design/glyphs/icons'
import { openArchive } from '../../../base/frame/navigation/openNoteList'
import { SettingsLinkRow } from '../../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../../parts/settings/rows/SettingsRowProps'
import { useNoteCount } from './useNoteCount'

export function ArchiveRow({ last }: SettingsRowProps) {
  return (
    <SettingsLinkRow
      glyph={ArchiveIcon}
      pigment="ochre"
      title="Archive"
      trailing={useNoteCount('archived')}
      last={last}
      onPress={openArchive}
    />
  )
}
