import { aiOff } from '@fendles/core/wording/aiOff'
import { onlineManager } from '@tanstack/react-query'
import { showMessage } from '../frame/appMessage'
import { aiConsentInCache } from './aiConsent'
import { showAiOffMessage } from './aiOffMessage'

/**
 * Speech to text needs an outside service, so it depends on the AI consent. Shows a message if recording may not start.
 */
export function voiceMayStart(): boolean {
  const consent = aiConsentInCache()
  // If the consent isn't known yet, the server checks it before it transcribes anything.
  if (consent === 'allowed' || (consent === 'unknown' && onlineManager.isOnline())) return true
  if (consent === 'unknown') showMessage({ kind: 'failure', text: UNKNOWN })
  else showAiOffMessage(aiOff.needs('Voice notes and dictation', { plural: true }))
  return false
}

const UNKNOWN = 'Voice needs a connection first, to check your AI setting'
