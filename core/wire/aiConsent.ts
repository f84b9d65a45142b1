/** The server's error if the person hasn't allowed outside AI services. */
export const AI_CONSENT_REQUIRED_ERROR = 'ai_consent_required'
