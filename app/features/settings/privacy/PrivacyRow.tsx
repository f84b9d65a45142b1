import { AI_CONSENT_SETTINGS_ROUTE, type AiConsentState } from '@fendles/app/base/api/aiConsent'
import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { SettingsLinkRow } from '@fendles/app/parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { PrivacyIcon } from '@fendles/design/glyphs/icons'

export function PrivacyRow({ last }: SettingsRowProps) {
  return (
    <SettingsLinkRow
      glyph={PrivacyIcon}
      pigment="jade"
      title="Privacy"
      fact="How your data is handled"
      trailing={aiWording[useAiConsent()]}
      last={last}
      onPress={() => openPage(AI_CONSENT_SETTINGS_ROUTE)}
    />
  )
}

const aiWording: Record<AiConsentState, string | undefined> = {
  allowed: 'AI on',
  off: 'AI off',
  unknown: undefined,
}
