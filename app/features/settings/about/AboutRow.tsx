import { DetailsIcon } from '@fendles/design/glyphs/icons'
import { router } from 'expo-router'
import { appVersion } from '../../../base/platform/appVersion'
import { SettingsLinkRow } from '../../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../../parts/settings/rows/SettingsRowProps'

export function AboutRow({ last }: SettingsRowProps) {
  return (
    <SettingsLinkRow
      glyph={DetailsIcon}
      pigment="azure"
      title="About Fendles"
      trailing={appVersion ?? undefined}
      last={last}
      onPress={() => router.push('/settings/about')}
    />
  )
}
