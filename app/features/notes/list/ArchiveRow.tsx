import { openArchive } from '@fendles/app/base/frame/navigation/openNoteList'
import { SettingsLinkRow } from '@fendles/app/parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { ArchiveIcon } from '@fendles/design/glyphs/icons'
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
