/** Whoever files a note at least this surely needs no word from the person. */
export const APPROVAL_ASK_THRESHOLD = 0.85
