import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { appVersion } from '@fendles/app/base/platform/updates/appVersion'
import { SettingsLinkRow } from '@fendles/app/parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { DetailsIcon } from '@fendles/design/glyphs/icons'

export function AboutRow({ last }: SettingsRowProps) {
  return (
    <SettingsLinkRow
      glyph={DetailsIcon}
      pigment="azure"
      title="About Fendles"
      trailing={appVersion ?? undefined}
      last={last}
      onPress={() => openPage('/settings/about')}
    />
  )
}
