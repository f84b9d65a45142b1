import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { AI_CONSENT_SETTINGS_ROUTE } from '../api/aiConsent'
import { showMessage } from '../frame/appMessage'
import { openPageOnce } from '../frame/navigation/openPage'

export function showAiOffMessage(text: string = aiOff.line): void {
  const action = { label: ACTION.openSettings, onPress: openAiSettings }
  showMessage({ kind: 'failure', text, action })
}

export function openAiSettings(): void {
  openPageOnce(AI_CONSENT_SETTINGS_ROUTE)
}
