import { ShareIcon } from '@fendles/design/glyphs/icons'
import { openPage } from '../../base/frame/navigation/openPage'
import { SettingsLinkRow } from '../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'

export function SharingRow({ last }: SettingsRowProps) {
  return (
    <SettingsLinkRow
      glyph={ShareIcon}
      pigment="viridian"
      title="Sharing"
      fact="Who sees what"
      last={last}
      onPress={() => openPage('/settings/sharing')}
    />
  )
}
