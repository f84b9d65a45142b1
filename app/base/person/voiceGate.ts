import { aiOff } from '@fendles/core/wording/aiOff'
import { onlineManager } from '@tanstack/react-query'
import type { AiConsentState } from '../api/aiConsent'
import { showMessage } from '../frame/appMessage'
import { aiConsentInCache, rememberedAiConsent } from './aiConsent'
import { showAiOffMessage } from './aiOffMessage'

type VoiceMicDecision = 'allowed' | 'ai_off' | 'ai_unknown'

export function voiceMicDecision(live: AiConsentState, last: AiConsentState): VoiceMicDecision {
  const consent = live === 'unknown' ? last : live
  return consent === 'allowed' ? 'allowed' : `ai_${consent}`
}

/**
 * Speech to text needs an outside service, so it depends on the AI consent. Shows a message if recording may not start.
 */
export function voiceMayStart(): boolean {
  const decision = voiceMicDecision(aiConsentInCache(), rememberedAiConsent())
  if (decision === 'ai_off') {
    showAiOffMessage(aiOff.needs('Voice notes and dictation', { plural: true }))
  }
  // The consent isn't known yet. The server checks it before it transcribes anything.
  if (decision === 'ai_unknown' && onlineManager.isOnline()) return true
  if (decision === 'ai_unknown') showMessage({ kind: 'failure', text: UNKNOWN })
  return decision === 'allowed'
}

const UNKNOWN = 'Voice needs a connection first, to check your AI setting'
