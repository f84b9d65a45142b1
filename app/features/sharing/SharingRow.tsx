import { ShareIcon } from '@fendles/design/glyphs/icons'
import { router } from 'expo-router'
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
      onPress={() => router.push('/settings/sharing')}
    />
  )
}
