/** Reasons for a missing transcript for which the app has its own, more helpful text. */
export const TRANSCRIPT_ERROR_AI_OFF = 'ai_off'
export const TRANSCRIPT_ERROR_NO_TRANSCRIBER = 'no_transcriber'
