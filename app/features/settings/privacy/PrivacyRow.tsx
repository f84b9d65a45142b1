import { PrivacyIcon } from '@fendles/design/glyphs/icons'
import { router } from 'expo-router'
import { AI_CONSENT_SETTINGS_ROUTE, type AiConsentState } from '../../../base/api/aiConsent'
import { useAiConsent } from '../../../base/person/aiConsent'
import { SettingsLinkRow } from '../../../parts/settings/rows/SettingsLinkRow'
import type { SettingsRowProps } from '../../../parts/settings/rows/SettingsRowProps'

export function PrivacyRow({ last }: SettingsRowProps) {
  return (
    <SettingsLinkRow
      glyph={PrivacyIcon}
      pigment="jade"
      title="Privacy"
      fact="How your data is handled"
      trailing={aiWording[useAiConsent()]}
      last={last}
      onPress={() => router.push(AI_CONSENT_SETTINGS_ROUTE)}
    />
  )
}

const aiWording: Record<AiConsentState, string | undefined> = {
  allowed: 'AI on',
  off: 'AI off',
  unknown: undefined,
}
