import type { AiConsentState } from '../api/aiConsent'
import { voiceAiOff } from '../api/voiceConsent'
import { showMessage } from '../frame/appMessage'
import { aiConsentInCache, rememberedAiConsent } from './aiConsent'
import { showAiOffMessage } from './aiOffMessage'

export type VoiceMicDecision = 'allowed' | 'ai_off' | 'ai_unknown'

/** Voice is put into words by an outside service. The microphone answers at once, also offline. */
export function voiceMicGate(): VoiceMicDecision {
  return voiceMicDecision(aiConsentInCache(), rememberedAiConsent())
}

export function voiceMicDecision(live: AiConsentState, last: AiConsentState): VoiceMicDecision {
  const consent = live === 'unknown' ? last : live
  return consent === 'allowed' ? 'allowed' : `ai_${consent}`
}

/** Whether the microphone may start; if not, the person hears why. */
export function voiceMayStart(): boolean {
  const decision = voiceMicGate()
  if (decision === 'ai_off') showAiOffMessage(voiceAiOff.message)
  if (decision === 'ai_unknown') showMessage({ kind: 'failure', text: voiceAiOff.unknown })
  return decision === 'allowed'
}

/** For places that say it themselves. */
export function voiceBlockedText(decision: Exclude<VoiceMicDecision, 'allowed'>): string {
  return decision === 'ai_unknown' ? voiceAiOff.unknown : voiceAiOff.withPlace
}
