import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { SettingsLinkRow } from '@fendles/app/parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { BackgroundIcon } from '@fendles/design/glyphs/icons'
import { type GroundPreference, MOOD_LABELS } from '@fendles/design/grounds'
import { useGroundPreference } from '@fendles/design/theme/appearancePreferences'

export function BackgroundRow({ last }: SettingsRowProps) {
  const { preference } = useGroundPreference()
  return (
    <SettingsLinkRow
      glyph={BackgroundIcon}
      pigment="plum"
      title="Background"
      trailing={groundName(preference)}
      last={last}
      onPress={() => openPage('/settings/background')}
    />
  )
}

function groundName(preference: GroundPreference): string {
  switch (preference.kind) {
    case 'auto':
      return 'Follows the hour'
    case 'plain':
      return 'Plain'
    case 'mood':
      return MOOD_LABELS[preference.mood]
    case 'custom':
      return 'Your own colour'
  }
}
