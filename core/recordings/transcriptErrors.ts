/** Codes in `recordings.transcript_error` for which the app has its own texts. It shows other errors as stored. */
export const TRANSCRIPT_ERROR_AI_OFF = 'ai_off'
export const TRANSCRIPT_ERROR_NO_TRANSCRIBER = 'no_transcriber'
