/** Why a recording has no words, where the app can say more than the server's own sentence. */
export const TRANSCRIPT_ERROR_AI_OFF = 'ai_off'
export const TRANSCRIPT_ERROR_NO_TRANSCRIBER = 'no_transcriber'
