import { Row } from '@fendles/design'
import { PrivacyIcon } from '@fendles/design/glyphs/icons'
import { router } from 'expo-router'
import { AI_CONSENT_SETTINGS_ROUTE, type AiConsentState } from '../../../base/api/aiConsent'
import { useAiConsent } from '../../../base/person/aiConsent'
import { SettingsGlyph } from '../../../parts/settings/rows/SettingsGlyph'
import type { SettingsRowProps } from '../../../parts/settings/rows/SettingsRowProps'

export function PrivacyRow({ last }: SettingsRowProps) {
  return (
    <Row
      lead={<SettingsGlyph glyph={PrivacyIcon} pigment="jade" />}
      title="Privacy"
      fact="How your data is handled"
      trailing={aiWording[useAiConsent()]}
      chevron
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
