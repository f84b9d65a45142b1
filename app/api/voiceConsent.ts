import { aiOff } from '@fendles/core/wording/aiOff'
import { isAiConsentRequired } from './aiConsent'

/** What voice features say while outside AI services aren't allowed. */
export const voiceAiOff = {
  message: aiOff.needs('Voice notes and dictation', { plural: true }),
  withPlace: aiOff.needs('Voice notes and dictation', { plural: true, place: true }),
  short: aiOff.needs('Voice'),
  unknown: 'Voice needs a connection first, to check your AI setting',
}

let wasRefused = false

/** Hears how each live transcription ended; null when it went well. */
export function noteTranscribeSessionOutcome(failure: unknown): void {
  wasRefused = isAiConsentRequired(failure)
}

/** The server refused the last live transcription for want of the consent. */
export function voiceRefusedForAiOff(): boolean {
  return wasRefused
}
